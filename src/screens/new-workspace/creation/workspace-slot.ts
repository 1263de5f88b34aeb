import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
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

/**
 * Gives each target its own slot. A workspace that was made for one host and project never stands in for another's, nor
 * does a request for one repeat that for the other.
 */
export function createWorkspaceSlots(routeDraftId: string | undefined) {
  const slots = new Map<string, WorkspaceSlot>();
  const first = routeDraftId?.trim() || generateDraftId();
  return (serverId: string, projectViewKey: string): WorkspaceSlot => {
    const key = JSON.stringify([serverId, projectViewKey]);
    const known = slots.get(key);
    if (known && !known.isSpent) return known;
    const slot = { draftId: slots.size === 0 ? first : generateDraftId(), worktreeSlug: createWorktreeSlug() };
    slots.set(key, slot);
    return slot;
  };
}
