import { createStore, type StoreApi } from "zustand/vanilla";
import type { AgentCreateOptions } from "../../client/creations/creation-options.ts";
import type { AgentSnapshotPayload } from "../../protocol/agent-records.ts";
import type { ComposerAttachment } from "../composer-attachment.ts";
import type { EmptiedDraft } from "../drafts/text-moves.ts";
import { withEntry, withoutKeys } from "../preserve-identity.ts";
import type { WorkspaceDraftTabSetup } from "../workspace-tabs/workspace-tab-target.ts";

/** An agent that another screen has begun to make, together with its workspace. */
export interface AgentCreationHandle {
  /** Settles when the agent is made, or could not be. */
  result: Promise<AgentSnapshotPayload>;
  /** Begins once more, with what the person has changed since. */
  retry: (request: AgentCreateOptions) => Promise<AgentSnapshotPayload>;
}

/** A first message that was sent elsewhere, and whose agent shows up in the tab of this draft. */
export interface PendingDraftSubmission {
  serverId: string;
  workspaceId: string;
  draftId: string;
  text: string;
  attachments: readonly ComposerAttachment[];
  /** When it was sent, in ms since the epoch. */
  timestamp: number;
  /** The box that it was written in. */
  emptied?: EmptiedDraft | undefined;
  agentCreation: AgentCreationHandle;
}

/** What an agent starts from that is yet to get its workspace. */
export interface DraftSetupEntry {
  setup: WorkspaceDraftTabSetup;
  /** In which `setup.cwd` lies, so that it can be found again in the new workspace. */
  sourceDirectory: string | null;
}

export interface WorkspaceDraftSubmissionStore {
  pendingByDraftId: ReadonlyMap<string, PendingDraftSubmission>;
  setupByDraftId: ReadonlyMap<string, DraftSetupEntry>;
  /** Stays after its submission was taken: a second try goes on with it. */
  creationByDraftId: ReadonlyMap<string, AgentCreationHandle>;
  setPending: (submission: PendingDraftSubmission) => void;
  /** Gives it once, and only in the place that it is for. */
  consumePending: (
    place: Pick<PendingDraftSubmission, "serverId" | "workspaceId" | "draftId">,
  ) => PendingDraftSubmission | null;
  setDraftSetup: (entry: { draftId: string; setup: WorkspaceDraftTabSetup; sourceDirectory?: string | null }) => void;
  /** Also forgets the agent's creation that was begun for the draft. */
  clearDraftSetup: (draft: { draftId: string }) => void;
}

export function createWorkspaceDraftSubmissionStore(): StoreApi<WorkspaceDraftSubmissionStore> {
  return createStore<WorkspaceDraftSubmissionStore>()((set, get) => ({
    pendingByDraftId: new Map(),
    setupByDraftId: new Map(),
    creationByDraftId: new Map(),
    setPending(submission) {
      const { draftId, agentCreation } = submission;
      // The creation may fail before the draft's tab is there to hear of it.
      agentCreation.result.catch(() => {});
      set(({ pendingByDraftId, creationByDraftId }) => ({
        pendingByDraftId: withEntry(pendingByDraftId, draftId, submission),
        creationByDraftId: withEntry(creationByDraftId, draftId, agentCreation),
      }));
    },
    consumePending({ serverId, workspaceId, draftId }) {
      const { pendingByDraftId } = get();
      const submission = pendingByDraftId.get(draftId);
      if (submission?.serverId !== serverId || submission.workspaceId !== workspaceId) return null;
      set({ pendingByDraftId: withoutKeys(pendingByDraftId, [draftId]) });
      return submission;
    },
    setDraftSetup({ draftId, setup, sourceDirectory = null }) {
      const id = draftId.trim();
      if (id)
        set(({ setupByDraftId }) => ({ setupByDraftId: withEntry(setupByDraftId, id, { setup, sourceDirectory }) }));
    },
    clearDraftSetup({ draftId }) {
      const id = draftId.trim();
      const { setupByDraftId, creationByDraftId } = get();
      if (!setupByDraftId.has(id) && !creationByDraftId.has(id)) return;
      set({
        setupByDraftId: withoutKeys(setupByDraftId, [id]),
        creationByDraftId: withoutKeys(creationByDraftId, [id]),
      });
    },
  }));
}

/** The instance that the app uses. Nothing of it outlives the app. */
export const workspaceDraftSubmissions = createWorkspaceDraftSubmissionStore();
