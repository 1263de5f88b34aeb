import { useQuery } from "@tanstack/react-query";
import { appSettingsStore } from "./app-settings";
import type { SettingsUpdates } from "./app-settings-store";
import { DEFAULT_CLIENT_SETTINGS } from "./client-settings";
import { tellOfUnsavedSetting } from "./unsaved-settings";

/**
 * Always the same function, also for code outside components. Never rejects: a change that could not be stored counts
 * until the app ends, and the person hears of it.
 */
export async function updateSettings(updates: SettingsUpdates): Promise<void> {
  try {
    await appSettingsStore.save(updates);
  } catch (error) {
    console.error("[AppSettings] Failed to save settings:", error);
    tellOfUnsavedSetting();
  }
}

async function resetSettings(): Promise<void> {
  try {
    await appSettingsStore.reset();
  } catch (error) {
    console.error("[AppSettings] Failed to reset settings:", error);
    throw error;
  }
}

/**
 * The settings, which are the defaults until they have been loaded. Where storage can't be read, the app begins with
 * these at once, while it tries again.
 */
export function useAppSettings() {
  const { data, isLoading: isPending, failureCount, error } = useQuery(appSettingsStore.query);
  const isLoading = isPending && failureCount === 0;
  return { settings: data ?? DEFAULT_CLIENT_SETTINGS, isLoading, error, updateSettings, resetSettings };
}
