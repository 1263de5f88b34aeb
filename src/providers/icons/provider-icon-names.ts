/** Logos that are there at once. A host cannot replace them. */
export const BUILTIN_PROVIDER_ICON_NAMES = [
  "claude",
  "codex",
  "copilot",
  "kiro",
  "minimax",
  "omp",
  "opencode",
  "pi",
] as const;
export type BuiltinProviderIconName = (typeof BUILTIN_PROVIDER_ICON_NAMES)[number];

/** The entries of the catalog that have a drawing. The catalog itself is fetched only when it is needed. */
export const ACP_PROVIDER_ICON_NAMES = [
  "agoragentic-acp",
  "amp-acp",
  "auggie",
  "autohand",
  "cline",
  "codebuddy-code",
  "codewhale",
  "cortex-code",
  "corust-agent",
  "crow-cli",
  "cursor",
  "deepagents",
  "dimcode",
  "dirac",
  "factory-droid",
  "fast-agent",
  "gemini",
  "gjc",
  "glm-acp-agent",
  "goose",
  "grok",
  "junie",
  "kilo",
  "kimi",
  "minimax-code",
  "minion-code",
  "mistral-vibe",
  "nova",
  "poolside",
  "qoder",
  "qwen-code",
  "sigit",
  "stakpak",
  "traecli",
  "vtcode",
] as const;

/** Only profiles of terminals use it. */
export const TERMINAL_PROFILE_ICON_NAMES = ["agy"] as const;

/** All that have an icon of their own, whatever a host sends. */
export const KNOWN_PROVIDER_ICON_NAMES: readonly string[] = [
  ...BUILTIN_PROVIDER_ICON_NAMES,
  ...ACP_PROVIDER_ICON_NAMES,
  ...TERMINAL_PROFILE_ICON_NAMES,
];
