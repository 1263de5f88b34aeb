import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { createWorktreeSlug } from "@/session/workspace-setup/worktree-slug";
import { generateDraftId } from "@/session/workspace-tabs/draft-keys";

export interface CreatedWorkspace {
  workspace: WorkspaceDescriptor;
  /** Absent when it was made without one. */
  agent?: AgentSnapshotPayload | undefined;
}

/** One workspace on its way into being, however often it takes. */
export interface WorkspaceSlot {
  /** The host knows the creation by it, so that a repeated request makes nothing twice. */
  draftId: string;
  worktreeSlug: string;
  /** What has been made already, though a later step has failed. */
  created?: CreatedWorkspace;
  /** Those that were started in it. */
  terminalIds?: readonly string[];
  /** The next launch makes another workspace: all that was asked for is there, or will be. */
  isSpent?: boolean;
}

/** Of the drafts that the screen was opened with, by their ids. */
const launchedDrafts = new Map<string, WorkspaceSlot>();

/**
 * Whether the draft still waits for its agent. For the id of one that has it, the host gives that agent once more, and
 * tells it nothing: whoever came back to the draft's address would lose the message.
 */
function isWaiting(draftId: string): boolean {
  return workspaceDraftSubmissions.getState().setupByDraftId.has(draftId) && !launchedDrafts.get(draftId)?.isSpent;
}

/**
 * Gives each target its own slot. A workspace that was made for one host and project never stands in for another's, nor
 * does a request for one repeat that for the other.
 */
export function createWorkspaceSlots(routeDraftId: string | undefined) {
  const slots = new Map<string, WorkspaceSlot>();
  const routeId = routeDraftId?.trim() ?? "";
  return (serverId: string, projectId: string): WorkspaceSlot => {
    const key = JSON.stringify([serverId, projectId]);
    const known = slots.get(key);
    if (known && !known.isSpent) return known;
    const isForDraft = slots.size === 0 && isWaiting(routeId);
    const slot = { draftId: isForDraft ? routeId : generateDraftId(), worktreeSlug: createWorktreeSlug() };
    slots.set(key, slot);
    if (isForDraft) launchedDrafts.set(routeId, slot);
    return slot;
  };
}
