/** The kinds of git hosting that the app knows. */
export const FORGE_IDS = ["github", "gitlab", "gitea", "forgejo", "codeberg"] as const;
export type ForgeId = (typeof FORGE_IDS)[number];

/** Older daemons name no forge: they only know the first one. */
export function normalizeForge(forge: string | null | undefined): ForgeId {
  const name = forge?.trim().toLowerCase();
  return FORGE_IDS.find((id) => id === name) ?? "github";
}

/** Whether a host may ask the forge of a repository. */
const FORGE_AUTH_STATES = ["authenticated", "unauthenticated", "cli_missing", "no_remote", "error"] as const;
export type ForgeAuthState = (typeof FORGE_AUTH_STATES)[number];

export function parseForgeAuthState(value: unknown): ForgeAuthState | null {
  return FORGE_AUTH_STATES.find((state) => state === value) ?? null;
}
