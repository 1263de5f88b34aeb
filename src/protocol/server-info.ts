/*
 * Describes what a daemon reports about itself and reads it from an untrusted payload.
 * parseServerInfoStatusPayload turns unknown data into a typed value or undefined, and
 * hostSupportsFeature answers questions about the result. Strictness differs by field: bad display
 * texts become null and bad capabilities are dropped, while a bad id, permission or feature fails
 * the parse. Unlisted keys survive at the top level and among the capabilities, but not among the
 * features.
 */
import { z } from "zod";
import { DaemonPermissionSchema } from "./daemon-config.ts";
import { ServerIdSchema } from "./server-id.ts";

/** Whether the daemon can serve it now, and what it has to say about that. */
export const ServerCapabilityStateSchema = z.object({ enabled: z.boolean(), reason: z.string() });
export type ServerCapabilityState = z.infer<typeof ServerCapabilityStateSchema>;

/**
 * Both states are required. With one missing, the catch in the payload schema drops the
 * capabilities as a whole.
 */
export const ServerVoiceCapabilitiesSchema = z.object({
  dictation: ServerCapabilityStateSchema,
  voice: ServerCapabilityStateSchema,
});

/**
 * Loose, so that capabilities this code does not list are kept after parsing.
 */
export const ServerCapabilitiesSchema = z.looseObject({ voice: ServerVoiceCapabilitiesSchema.optional() });
export type ServerCapabilities = z.infer<typeof ServerCapabilitiesSchema>;

/**
 * Absent is fine, but null or a text fails the features, and with them the whole server info.
 */
const flag = z.boolean().optional();

/** Which newer requests and behaviours a daemon supports: those that are exactly true. */
export const ServerFeaturesSchema = z.object({
  agentRequestReceipts: flag,
  workspaceRequestReceipts: flag,
  creationLifecycle: flag,
  hubAgentRpc: flag,
  providersSnapshot: flag,
  providersSnapshotCwd: flag,
  directorySync: flag,
  workspaceLabels: flag,
  workspaceSetupRun: flag,
  workspaceTerminals: flag,
  checkoutForgeSetAutoMerge: flag,
  checkoutGithubSetAutoMerge: flag,
  githubCheckDetails: flag,
  forgeCheckDetails: flag,
  forgeSearch: flag,
  daemonStatusRpc: flag,
  daemonConfigReload: flag,
  relayConfig: flag,
  pushTokenRevocation: flag,
  plugins: flag,
  pluginManagement: flag,
  pluginLogs: flag,
  pluginGitManagement: flag,
  pluginSourceInstallation: flag,
  pluginSourceUpdates: flag,
  pluginThemes: flag,
  pluginSettings: flag,
  pluginTimelineItems: flag,
  skillManagement: flag,
  "terminal-restore-modes": flag,
  "terminal-input-mode-replay": flag,
  "terminal-size-ownership": flag,
  rewind: flag,
  agentTimelinePromptIndex: flag,
  agentHistorySearch: flag,
  checkoutRefresh: flag,
  workspaceMultiplicity: flag,
  projectRemove: flag,
  projectAdd: flag,
  worktreeRestore: flag,
  workspaceRecovery: flag,
  workspaceFileEditing: flag,
  providerUsageList: flag,
  agentDetach: flag,
  agentThinkingUpdate: flag,
  daemonDiagnostics: flag,
  daemonSelfUpdate: flag,
  agentForkContext: flag,
  agentForkContextCursor: flag,
  providerSubagents: flag,
  projectedSubagentTimeline: flag,
  providerSubagentNesting: flag,
  workspacePinning: flag,
  workspaceMarkUnread: flag,
  hubRelationship: flag,
  projectGithubClone: flag,
  workspaceGithubRepositorySearch: flag,
  projectCreateDirectory: flag,
  projectList: flag,
  commitsList: flag,
  commitBaseClassification: flag,
  providerRemoval: flag,
  importSessionWorkspaceTarget: flag,
  importSessionSearch: flag,
  forgeProviders: flag,
  selectiveAgentTimeline: flag,
  explicitEventSubscriptions: flag,
  ownedSubscriptions: flag,
  canonicalSubmittedPrompts: flag,
  messageReceipts: flag,
  messageParts: flag,
  agentTurnIdentity: flag,
  stableProjectIdentity: flag,
  workspaceScriptManagement: flag,
  projectCustomIcon: flag,
  fsEntryOps: flag,
  fsEntryDuplicate: flag,
  checkoutDiscardChanges: flag,
  agentProfiles: flag,
  agentConfigApply: flag,
});
export type ServerFeatures = z.infer<typeof ServerFeaturesSchema>;
/**
 * Limits lookups to listed names, so a misspelt feature is a compile error.
 */
export type ServerFeature = keyof ServerFeatures;

/**
 * Starts from unknown so that a wrong type cannot fail the parse: 4 becomes null, " h " becomes
 * "h", and "  " trims to "", which the || turns into null.
 */
const displayText = z
  .unknown()
  .optional()
  .transform((value) => (typeof value === "string" && value.trim()) || null);

/** What a daemon says of itself; the first one after a hello makes the connection ready. */
export const ServerInfoStatusPayloadSchema = z.looseObject({
  status: z.literal("server_info"),
  protocolVersion: z.int().optional(),
  serverId: ServerIdSchema,
  hostname: displayText,
  version: displayText,
  permissions: z.array(DaemonPermissionSchema).optional(),
  desktopManaged: z.boolean().optional(),
  capabilities: ServerCapabilitiesSchema.optional().catch(undefined),
  features: ServerFeaturesSchema.optional(),
});
/**
 * The type after parsing, where hostname and version are a text or null.
 */
export type ServerInfoStatusPayload = z.infer<typeof ServerInfoStatusPayloadSchema>;

/** Nothing when the payload is of another status, or no valid server info. */
export function parseServerInfoStatusPayload(payload: unknown): ServerInfoStatusPayload | undefined {
  // safeParse does not throw; on failure its data is undefined, which is the result promised
  // above.
  return ServerInfoStatusPayloadSchema.safeParse(payload).data;
}

export function hostSupportsFeature(
  serverInfo: { features?: ServerFeatures } | null | undefined,
  feature: ServerFeature,
): boolean {
  // The comparison with true also turns undefined, from a missing info, features or flag, into
  // false.
  return serverInfo?.features?.[feature] === true;
}
