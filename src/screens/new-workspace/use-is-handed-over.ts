import { isActiveCreateFlowForDraft } from "@/session/create-flow/create-flow-store";
import { useCreateFlowStore } from "@/session/create-flow/use-create-flow-store";

/** The draft that the screen was opened with is on its way to a workspace of this host already. */
export function useIsHandedOver(draftId: string | undefined, serverId: string): boolean {
  const id = draftId?.trim() ?? "";
  return useCreateFlowStore(({ pendingByDraftId }) =>
    isActiveCreateFlowForDraft({ draftId: id, serverId, pending: pendingByDraftId.get(id) }),
  );
}
