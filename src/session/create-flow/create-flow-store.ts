import { createStore, type StoreApi } from "zustand/vanilla";
import type { AgentAttachment } from "../../protocol/agent-attachments.ts";
import type { AttachmentMetadata } from "../attachment-metadata.ts";
import { withEntry, withoutKeys } from "../preserve-identity.ts";

/** An agent that is being made from a draft, and what it is told first. */
export interface PendingCreateFlow {
  draftId: string;
  serverId: string;
  /** Where the agent is made, if that is known from the start. */
  workspaceId?: string;
  /** Null until the host has told it. */
  agentId: string | null;
  /** Of the first message, see `getInitialClientMessageId`. */
  clientMessageId: string;
  text: string;
  /** When it was submitted, in ms since the epoch. */
  timestamp: number;
  images?: AttachmentMetadata[];
  attachments?: AgentAttachment[];
  /** "sent" once there is an agent: it stands in for the agent's own timeline until that is here. */
  lifecycle: "active" | "sent" | "abandoned";
  /** Why there is no agent. */
  errorMessage?: string;
}
export type NewCreateFlow = Omit<PendingCreateFlow, "lifecycle" | "errorMessage">;

/** The same however often a draft is submitted, so that its host takes it once. */
export const getInitialClientMessageId = (draftId: string) => `${draftId}:initial-message`;

export interface CreateFlowStore {
  pendingByDraftId: ReadonlyMap<string, PendingCreateFlow>;
  setPending: (flow: NewCreateFlow) => void;
  /** False when that draft is on its way to this host already. */
  trySetPending: (flow: NewCreateFlow) => boolean;
  updateAgentId: (flow: { draftId: string; agentId: string }) => void;
  /** The message of an earlier failure goes, unless there is a new one. */
  markLifecycle: (flow: Pick<PendingCreateFlow, "draftId" | "lifecycle" | "errorMessage">) => void;
  rekeyDraft: (draft: { fromDraftId: string; toDraftId: string }) => void;
  clear: (flow: { draftId: string }) => void;
  /** The agent's timeline is here. */
  clearByAgent: (agent: { serverId: string; agentId: string }) => void;
  clearAll: () => void;
}

export function createCreateFlowStore(): StoreApi<CreateFlowStore> {
  return createStore<CreateFlowStore>()((set, get) => {
    const put = (draftId: string, flow: PendingCreateFlow | undefined) => {
      const { pendingByDraftId } = get();
      const next = withEntry(pendingByDraftId, draftId, flow);
      if (next !== pendingByDraftId) set({ pendingByDraftId: next });
    };
    const find = (draftId: string) => get().pendingByDraftId.get(draftId);
    return {
      pendingByDraftId: new Map(),
      setPending: (flow) => put(flow.draftId, { ...flow, lifecycle: "active" }),
      trySetPending(flow) {
        const before = find(flow.draftId);
        if (before?.serverId === flow.serverId && before.lifecycle !== "abandoned") return false;
        get().setPending(flow);
        return true;
      },
      updateAgentId({ draftId, agentId }) {
        const flow = find(draftId);
        if (flow && flow.agentId !== agentId) put(draftId, { ...flow, agentId });
      },
      markLifecycle({ draftId, lifecycle, errorMessage }) {
        const flow = find(draftId);
        if (!flow || flow.lifecycle === lifecycle) return;
        const { errorMessage: _before, ...rest } = flow;
        put(draftId, { ...rest, lifecycle, ...(errorMessage !== undefined && { errorMessage }) });
      },
      rekeyDraft({ fromDraftId, toDraftId }) {
        const flow = find(fromDraftId);
        if (!flow || fromDraftId === toDraftId) return;
        const others = withoutKeys(get().pendingByDraftId, [fromDraftId]);
        set({ pendingByDraftId: withEntry(others, toDraftId, { ...flow, draftId: toDraftId }) });
      },
      clear: ({ draftId }) => put(draftId, undefined),
      clearByAgent({ serverId, agentId }) {
        const { pendingByDraftId } = get();
        const ended = [...pendingByDraftId.values()].filter(
          (flow) => flow.lifecycle === "sent" && flow.serverId === serverId && flow.agentId === agentId,
        );
        if (ended.length > 0) {
          const draftIds = ended.map(({ draftId }) => draftId);
          set({ pendingByDraftId: withoutKeys(pendingByDraftId, draftIds) });
        }
      },
      clearAll() {
        if (get().pendingByDraftId.size > 0) set({ pendingByDraftId: new Map() });
      },
    };
  });
}

/** The instance that the app uses. Nothing of it outlives the app: the host goes on with what it was asked for. */
export const createFlowStore = createCreateFlowStore();

export function isActiveCreateFlowForDraft({
  draftId,
  serverId,
  pending,
}: {
  draftId: string;
  serverId: string;
  pending: PendingCreateFlow | null | undefined;
}): boolean {
  const wanted = draftId.trim();
  return (
    wanted !== "" && pending?.draftId === wanted && pending.serverId === serverId && pending.lifecycle === "active"
  );
}
