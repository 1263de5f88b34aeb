import type { CreationObserver, AgentCreateOptions } from "@/client/creations/creation-options";
import {
  getHostProjectId,
  getHostProjectSourceDirectory,
  type HostProjectCandidate,
} from "@/host-runtime/across-hosts/host-projects";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { i18n } from "@/i18n/i18n";
import type { AgentAttachment } from "@/protocol/agent-attachments";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import { hostSupportsFeature } from "@/protocol/server-info";
import { queryClient } from "@/base/query-client";
import { ensureCheckoutStatus } from "@/replica/checkout/checkout-status";
import { normalizeWorkspaceDescriptor, type WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { defaultBasePickerItem, pickerItemToCheckoutRequest, type RefPickerItem } from "../model/starting-ref";
import { createWorkspaceOnHost } from "./create-on-host";
import type { WorkspaceSlot } from "./launches";

/** What was chosen when the button was pressed. It holds for all that follows, whatever the screen shows by then. */
export interface WorkspaceChoice {
  serverId: string;
  project: HostProjectCandidate | null;
  isolation: "local" | "worktree";
  /** Null: where the project's folder stands. */
  startingRef: RefPickerItem | null;
}

interface FirstAgent {
  agent?: AgentCreateOptions;
  /** What the workspace's name and branch can be taken from. */
  prompt?: string;
  attachments?: readonly AgentAttachment[];
  onEvent?: CreationObserver;
  /** Ends it before the host has heard of it. */
  signal?: AbortSignal;
}

export function requireConnectedClient(serverId: string) {
  const client = getHostRuntimeStore().getClient(serverId);
  if (!client?.isConnected) throw new Error(i18n.t("newWorkspace.errors.hostDisconnected"));
  return client;
}

function buildFirstAgentContext(prompt: string, attachments: readonly AgentAttachment[]) {
  const text = prompt.trim();
  if (!text && attachments.length === 0) return undefined;
  return { ...(text && { prompt: text }), attachments: [...attachments] };
}

/** An earlier conversation says nothing of the new work. */
export function getWorkspaceNamingAttachments(attachments: readonly AgentAttachment[]): AgentAttachment[] {
  return attachments.filter((each) => !(each.type === "text" && each.contextKind === "chat_history"));
}

/** Makes a workspace without an agent, or gives the one that was made before a later step failed. */
export async function ensureWorkspace(
  choice: WorkspaceChoice,
  slot: WorkspaceSlot,
  options: Pick<FirstAgent, "prompt" | "signal">,
): Promise<WorkspaceDescriptor> {
  if (slot.state.name === "made") return slot.state.workspace;
  const { workspace } = await makeWorkspace(choice, slot, options);
  // A press that nobody waited for any more may be later than the next one, which is through.
  if (slot.state.name === "open") slot.state = { name: "made", workspace };
  return workspace;
}

/** With its first agent, if it is to have one. */
export async function makeWorkspace(
  { serverId, project, isolation, startingRef }: WorkspaceChoice,
  slot: WorkspaceSlot,
  { agent, prompt = "", attachments = [], onEvent, signal }: FirstAgent,
): Promise<{ workspace: WorkspaceDescriptor; agent: AgentSnapshotPayload | undefined }> {
  if (!project) throw new Error(i18n.t("newWorkspace.errors.chooseProject"));
  const cwd = getHostProjectSourceDirectory(project, serverId);
  if (!cwd) throw new Error(i18n.t("newWorkspace.errors.chooseProjectHost"));
  const client = requireConnectedClient(serverId);
  const projectId = getHostProjectId(project, serverId);
  if (!projectId) throw new Error(i18n.t("newWorkspace.errors.projectNotOnHost"));

  // Older hosts hold one workspace a folder, so that a new one needs a worktree.
  const holdsSeveral = hostSupportsFeature(client.getLastServerInfoMessage(), "workspaceMultiplicity");
  const isWorktree = isolation === "worktree" || !holdsSeveral;
  const checkout = isWorktree
    ? pickerItemToCheckoutRequest(
        startingRef ?? defaultBasePickerItem(await ensureCheckoutStatus({ queryClient, client, serverId, cwd })),
      )
    : undefined;
  const firstAgentContext = buildFirstAgentContext(prompt, attachments);
  const answer = await createWorkspaceOnHost(serverId, client, {
    idempotencyKey: slot.draftId,
    source: isWorktree
      ? { kind: "worktree", cwd, projectId, worktreeSlug: slot.worktreeSlug, ...checkout }
      : { kind: "directory", path: cwd, projectId },
    ...(agent && { agent }),
    ...(onEvent && { onEvent }),
    ...(signal && { signal }),
    ...(firstAgentContext && { firstAgentContext }),
  });
  if (answer.error || !answer.workspace) {
    throw new Error(answer.error || i18n.t("newWorkspace.errors.createWorktreeFailed"));
  }
  const workspace = normalizeWorkspaceDescriptor(answer.workspace);
  const running = { ...workspace, status: "running" as const, statusEnteredAt: new Date() };
  getHostRuntimeStore().acceptWorkspaceSnapshots(serverId, [agent ? running : workspace]);
  return { workspace, agent: answer.agent };
}
