/*
 * Holds the fixed table of providers with their modes, and the look-ups that read it. Built-in and
 * development providers sit in separate lists: the id list and the validity check draw on the
 * built-in ones, while finding a definition or an unattended mode searches both by default. The
 * look-ups that take a list of definitions share one search by id and differ in how they treat a
 * miss: fetching a definition throws, the mode helpers return `undefined`. Nothing here changes
 * after the module has loaded.
 */
import type { AgentModeDefinition } from "./provider-records.ts";

/**
 * Adds to the mode record a flag that only this catalog's type carries.
 * `AgentModeDefinitionSchema` has no such field, so code that needs it has to look the mode up
 * here, as `getUnattendedModeId` does.
 */
export interface AgentProviderMode extends AgentModeDefinition {
  /** The agent runs without asking for permission. */
  isUnattended?: boolean;
}

/** A provider as pickers know it. */
export interface AgentProviderDefinition {
  id: string;
  label: string;
  description: string;
  /**
   * Null when the catalog names no starting mode, which doesn't mean that there are none:
   * `opencode` has null here and still lists `build` and `plan`. Otherwise it must be the id of an
   * entry in `modes`.
   */
  defaultModeId: string | null;
  /**
   * May be empty, as for `pi`. Order matters where a search stops at the first match, as in
   * `getUnattendedModeId`.
   */
  modes: readonly AgentProviderMode[];
  /** Whether voice mode may use the provider, and with what. */
  voice?: { enabled: boolean; defaultModeId: string; defaultModel?: string };
  /** False: off until the host's configuration turns it on. */
  enabledByDefault?: boolean;
}

// Copilot reports its modes by the addresses that the Agent Client Protocol gives them.
const ACP_SESSION_MODES = "https://agentclientprotocol.com/protocol/session-modes";
/**
 * The whole address is the mode's id, compared as plain text. The short form `agent` would match
 * no mode in `getModeVisuals`.
 */
const COPILOT_AGENT_MODE_ID = `${ACP_SESSION_MODES}#agent`;
const COPILOT_PLAN_MODE_ID = `${ACP_SESSION_MODES}#plan`;

/**
 * The `omp` definition below uses this very array, not a copy, so an edit here changes what the
 * catalog offers for that provider. Its default mode is `full`, which must stay among these ids.
 */
export const OMP_MODES: readonly AgentProviderMode[] = [
  {
    id: "full",
    label: "Full Access",
    description: "Launches OMP with yolo approval mode so tools run without prompts.",
    icon: "ShieldOff",
    colorTier: "dangerous",
    isUnattended: true,
  },
  {
    id: "write",
    label: "Write Approval",
    description: "Launches OMP with write approval mode — reads are free, writes require approval.",
    icon: "ShieldAlert",
    colorTier: "moderate",
  },
  {
    id: "ask",
    label: "Always Ask",
    description: "Launches OMP with always-ask approval mode for write and exec tools.",
    icon: "ShieldCheck",
    colorTier: "safe",
  },
];

/** The built-in providers, in the order in which they are listed. */
export const AGENT_PROVIDER_DEFINITIONS: readonly AgentProviderDefinition[] = [
  {
    id: "claude",
    label: "Claude",
    description: "Anthropic's multi-tool assistant with MCP support, streaming, and deep reasoning",
    defaultModeId: "auto",
    modes: [
      {
        id: "plan",
        label: "Plan Mode",
        description: "Analyze the codebase without executing tools or edits",
        icon: "ShieldEllipsis",
        colorTier: "planning",
      },
      {
        id: "default",
        label: "Always Ask",
        description: "Prompts for permission the first time a tool is used",
        icon: "Shield",
        colorTier: "safe",
      },
      {
        id: "acceptEdits",
        label: "Accept File Edits",
        description: "Automatically approves edit-focused tools without prompting",
        icon: "ShieldPlus",
        colorTier: "moderate",
      },
      {
        id: "auto",
        label: "Auto mode",
        description: "Uses a model classifier to review permission prompts automatically",
        icon: "ShieldCheck",
        colorTier: "moderate",
      },
      {
        id: "bypassPermissions",
        label: "Bypass",
        description: "Skip all permission prompts (use with caution)",
        icon: "ShieldOff",
        colorTier: "dangerous",
        isUnattended: true,
      },
    ],
    voice: { enabled: true, defaultModeId: "default", defaultModel: "haiku" },
  },
  {
    id: "codex",
    label: "Codex",
    description: "OpenAI's Codex workspace agent with sandbox controls and optional network access",
    defaultModeId: "auto-review",
    modes: [
      {
        id: "auto",
        label: "Default Permissions",
        description: "Edit files and run commands with Codex's default approval flow.",
        icon: "Shield",
        colorTier: "moderate",
      },
      {
        id: "auto-review",
        label: "Auto-review",
        description:
          "Same workspace-write permissions as Default, but eligible `on-request` approvals are routed through the auto-reviewer subagent.",
        icon: "ShieldCheck",
        colorTier: "moderate",
      },
      {
        id: "full-access",
        label: "Full Access",
        description: "Edit files, run commands, and access the network without additional prompts.",
        icon: "ShieldOff",
        colorTier: "dangerous",
        isUnattended: true,
      },
    ],
    voice: { enabled: true, defaultModeId: "auto", defaultModel: "gpt-5.4-mini" },
  },
  {
    id: "copilot",
    label: "Copilot",
    description: "GitHub Copilot via Agent Client Protocol with dynamic modes and session support",
    defaultModeId: COPILOT_AGENT_MODE_ID,
    modes: [
      {
        id: COPILOT_AGENT_MODE_ID,
        label: "Agent",
        description: "Default agent mode for conversational interactions",
        icon: "Shield",
        colorTier: "moderate",
      },
      {
        id: COPILOT_PLAN_MODE_ID,
        label: "Plan",
        description: "Plan mode for creating and executing multi-step plans",
        icon: "ShieldEllipsis",
        colorTier: "planning",
      },
      {
        id: "allow-all",
        label: "Allow All",
        description: "Automatically approves all Copilot tool, path, and URL requests.",
        icon: "ShieldOff",
        colorTier: "dangerous",
        isUnattended: true,
      },
    ],
  },
  {
    id: "opencode",
    label: "OpenCode",
    description: "Open-source coding assistant with multi-provider model support",
    defaultModeId: null,
    modes: [
      {
        id: "build",
        label: "Build",
        description: "Allows edits and tool execution for implementation work",
        icon: "Shield",
        colorTier: "moderate",
      },
      {
        id: "plan",
        label: "Plan",
        description: "Read-only planning mode that avoids file edits",
        icon: "ShieldEllipsis",
        colorTier: "planning",
      },
    ],
    voice: { enabled: true, defaultModeId: "build" },
  },
  {
    id: "pi",
    label: "Pi",
    description: "Minimal terminal-based coding agent with multi-provider LLM support",
    defaultModeId: null,
    modes: [],
  },
  {
    id: "omp",
    label: "Oh My Pi",
    description: "Multi-provider coding agent with native approvals, host tools, and subagents",
    defaultModeId: "full",
    modes: OMP_MODES,
    enabledByDefault: false,
  },
];

/** Providers for trying the app out; hosts offer them in development only. */
export const DEV_AGENT_PROVIDER_DEFINITIONS: readonly AgentProviderDefinition[] = [
  {
    id: "mock",
    label: "Mock Load Test",
    description: "Development-only provider that emits synthetic agent traffic for performance tests",
    defaultModeId: "load-test",
    modes: [
      {
        id: "load-test",
        label: "Load Test",
        description: "Streams repeated markdown, reasoning, and tool calls for app stress testing",
        icon: "ShieldOff",
        colorTier: "dangerous",
      },
      {
        id: "approval-test",
        label: "Approval Test",
        description: "Alternate development-only permission mode for preference tests",
        icon: "ShieldCheck",
        colorTier: "safe",
      },
    ],
  },
  {
    id: "mock-slow",
    label: "Mock Slow Provider",
    description: "Dev-only: hangs during model discovery to test loading and timeout UI",
    defaultModeId: "default",
    modes: [
      {
        id: "default",
        label: "Default",
        description: "Dev-only mode for the mock slow provider",
        icon: "ShieldOff",
        colorTier: "dangerous",
      },
    ],
  },
];

/**
 * Built-in definitions come first, and the search takes the first match, so a development provider
 * that reused a built-in id would never be found through this list.
 */
const ALL_DEFINITIONS = [...AGENT_PROVIDER_DEFINITIONS, ...DEV_AGENT_PROVIDER_DEFINITIONS];

/**
 * Taken from the built-in list alone and in its order: `omp` is in it although it is off by
 * default, `mock` is not. It is the default for `isValidAgentProvider` and part of the bases that
 * an override may extend, so a new built-in definition widens both.
 */
export const AGENT_PROVIDER_IDS: readonly string[] = AGENT_PROVIDER_DEFINITIONS.map((definition) => definition.id);
export { AGENT_PROVIDER_IDS as BUILTIN_PROVIDER_IDS };

/**
 * Tells whether the id is in the allowed set, by exact, case-sensitive comparison. It doesn't
 * consult the definitions, so a host can pass ids that the catalog has never heard of and have
 * them accepted.
 */
export function isValidAgentProvider(id: string, allowedIds: Iterable<string> = AGENT_PROVIDER_IDS): boolean {
  // Spreading lets a `Set`, an array or a generator serve alike; a generator is used up by the
  // call and can't be passed again.
  return [...allowedIds].includes(id);
}

/**
 * The one search behind the look-ups below. It returns `undefined` for an unknown id and leaves it
 * to the caller whether that is an error.
 */
const findDefinition = (id: string, definitions: readonly AgentProviderDefinition[]) =>
  definitions.find((definition) => definition.id === id);

/** Throws for an id that no definition has. */
export function getAgentProviderDefinition(
  id: string,
  definitions: readonly AgentProviderDefinition[] = ALL_DEFINITIONS,
): AgentProviderDefinition {
  const definition = findDefinition(id, definitions);
  // For callers that can't go on without a definition. Ids of providers that a host brings itself
  // end here too, unless the caller passes definitions that include them.
  if (!definition) throw new Error(`Unknown agent provider: ${id}`);
  return definition;
}

/**
 * Picks out the icon and colour of one mode. `definitions` has no default here, unlike in the
 * neighbouring look-ups, so the caller decides which providers count; with the built-in list,
 * `mock` gives `undefined`.
 */
export function getModeVisuals(
  providerId: string,
  modeId: string,
  definitions: readonly AgentProviderDefinition[],
): Pick<AgentModeDefinition, "icon" | "colorTier"> | undefined {
  // An unknown provider ends the chain before `modes` is read, so it gives `undefined` just as an
  // unknown mode does. Mode ids are unique only within a provider: both `claude` and `opencode`
  // have a `plan`.
  const mode = findDefinition(providerId, definitions)?.modes.find(({ id }) => id === modeId);
  // Builds a new object with just the two fields. Both are optional in a mode, so a mode that was
  // found may still yield `undefined` for either.
  return mode && { icon: mode.icon, colorTier: mode.colorTier };
}

/**
 * Finds the mode in which a provider's agent runs without asking. `undefined` covers both an
 * unknown provider and one without such a mode, so a caller that must tell them apart needs
 * `getAgentProviderDefinition`.
 */
export function getUnattendedModeId(
  providerId: string,
  definitions: readonly AgentProviderDefinition[] = ALL_DEFINITIONS,
): string | undefined {
  // The flag decides, not the colour: for `claude` the search passes four modes and returns
  // `bypassPermissions`, while for `mock` it finds nothing, since `load-test` is marked dangerous
  // but not unattended. With two flagged modes the first listed would win.
  return findDefinition(providerId, definitions)?.modes.find((mode) => mode.isUnattended)?.id;
}
