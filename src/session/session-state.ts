import type { DaemonClient } from "../client/daemon-client.ts";
import type { AgentPermissionRequest } from "../protocol/agent-permissions.ts";
import type { ServerInfoStatusPayload } from "../protocol/server-info.ts";
import type { TodoEntry } from "../protocol/timeline-items.ts";
import type { AgentSnapshot } from "./agent-snapshot.ts";
import type { ComposerAttachment } from "./composer-attachment.ts";
import type { EmptiedDraft } from "./drafts/text-moves.ts";
import type { ExplorerState } from "./explorer-state.ts";
import type { MessageSubmission } from "./message-submissions.ts";
import type { StreamItem } from "./timeline/stream-item.ts";
import type { TimelineRecord } from "./timeline/timeline-record.ts";
import type { TimelineRange } from "./timeline/timeline-range.ts";
import type { ViewedTimelineOwner } from "./timeline/viewed-timeline-owner.ts";
import type { WorkspaceAgentActivity } from "./workspace-agent-activity.ts";
import type { ProjectDescriptor, WorkspaceDescriptor } from "./workspace-descriptors.ts";

/** What a host says of itself. */
export type ServerInfo = Pick<
  ServerInfoStatusPayload,
  "serverId" | "hostname" | "version" | "desktopManaged" | "capabilities" | "features"
>;

export interface PendingPermissionEntry {
  key: string;
  agentId: string;
  request: AgentPermissionRequest;
}

/** A message that waits until its agent has finished. */
export interface QueuedComposerMessage {
  id: string;
  text: string;
  attachments: ComposerAttachment[];
  /** The draft that it was written in. */
  emptied?: EmptiedDraft | undefined;
  /** The ids of attempts to send it that have failed. */
  returned?: string[] | undefined;
}

type ByAgent<Value> = ReadonlyMap<string, Value>;

/**
 * Everything that the app holds of one host. Nothing in here is changed in place: what changes is replaced, and what
 * does not change stays the same object. A missing entry of an agent reads as an empty list or false.
 */
export interface SessionState {
  serverId: string;
  client: DaemonClient | null;
  /** Counts the clients that the host has had. */
  clientGeneration: number;
  viewedTimelineSync: ViewedTimelineOwner | null;
  serverInfo: ServerInfo | null;
  /** Whether the list of agents, and that of workspaces, has been fetched once. */
  hasHydratedAgents: boolean;
  hasHydratedWorkspaces: boolean;
  /** The device's own copy of the workspaces has been painted. */
  hasWorkspaceDirectorySnapshot: boolean;
  isPlayingAudio: boolean;
  focusedAgentId: string | null;
  focusedTerminalId: string | null;

  /** What each agent's host has told of it. The next three follow from it, and change only together with it. */
  agentTimelineRecords: ByAgent<TimelineRecord>;
  /** What is settled of each agent's conversation. */
  agentStreamTail: ByAgent<StreamItem[]>;
  /** What still streams, and below it the messages from here that the host has not told of yet; never empty. */
  agentStreamHead: ByAgent<StreamItem[]>;
  agentTimelineCursor: ByAgent<TimelineRange>;
  /** The latest task list; never empty. */
  agentTasks: ByAgent<TodoEntry[]>;
  /** Never empty. */
  messageSubmissions: ByAgent<readonly MessageSubmission[]>;
  agentTimelineHasOlder: ByAgent<boolean>;
  agentTimelineHasNewer: ByAgent<boolean>;
  agentTimelineOlderFetchInFlight: ByAgent<boolean>;
  /** Raised each time the host comes online. */
  historySyncGeneration: number;
  /** At which of those generations each agent's history was last made complete. */
  agentHistorySyncGeneration: ByAgent<number>;
  /** Only true: a page of the daemon's own has been applied. */
  agentAuthoritativeHistoryApplied: ByAgent<boolean>;
  initializingAgents: ByAgent<boolean>;

  /** The agents of the host's directory. */
  agents: ByAgent<AgentSnapshot>;
  /** Always derived from `agents`. By workspace. */
  workspaceAgentActivity: WorkspaceAgentActivity;
  /** Agents fetched one by one that the directory does not hold, such as archived ones. */
  agentDetails: ByAgent<AgentSnapshot>;
  workspaces: ReadonlyMap<string, WorkspaceDescriptor>;
  projects: ReadonlyMap<string, ProjectDescriptor>;
  pendingPermissions: ReadonlyMap<string, PendingPermissionEntry>;
  fileExplorer: ReadonlyMap<string, ExplorerState>;
  queuedMessages: ByAgent<QueuedComposerMessage[]>;
}

export function createInitialSessionState(
  serverId: string,
  client: DaemonClient | null,
  clientGeneration = 0,
): SessionState {
  return {
    serverId,
    client,
    clientGeneration,
    viewedTimelineSync: null,
    serverInfo: null,
    hasHydratedAgents: false,
    hasHydratedWorkspaces: false,
    hasWorkspaceDirectorySnapshot: false,
    isPlayingAudio: false,
    focusedAgentId: null,
    focusedTerminalId: null,
    agentTimelineRecords: new Map(),
    agentStreamTail: new Map(),
    agentStreamHead: new Map(),
    agentTimelineCursor: new Map(),
    agentTasks: new Map(),
    messageSubmissions: new Map(),
    agentTimelineHasOlder: new Map(),
    agentTimelineHasNewer: new Map(),
    agentTimelineOlderFetchInFlight: new Map(),
    historySyncGeneration: 0,
    agentHistorySyncGeneration: new Map(),
    agentAuthoritativeHistoryApplied: new Map(),
    initializingAgents: new Map(),
    agents: new Map(),
    workspaceAgentActivity: new Map(),
    agentDetails: new Map(),
    workspaces: new Map(),
    projects: new Map(),
    pendingPermissions: new Map(),
    fileExplorer: new Map(),
    queuedMessages: new Map(),
  };
}
