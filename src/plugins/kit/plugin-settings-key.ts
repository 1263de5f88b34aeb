/** Under which a plugin's own cache holds settings that lie on its host. */
export const pluginSettingsKey = (settingsId: string) => ["plugin-settings", settingsId] as const;
