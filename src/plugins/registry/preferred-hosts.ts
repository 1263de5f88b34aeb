const hosts = new Map<string, string>();

/** The host that a person chose last for what several hosts offer; null before. Forgotten with the app's end. */
export function getPreferredPluginContributionHost(key: string): string | null {
  return hosts.get(key) ?? null;
}

export function rememberPluginContributionHost(key: string, serverId: string): void {
  hosts.set(key, serverId);
}
