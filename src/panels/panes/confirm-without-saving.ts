import { confirmDialog } from "@/device/confirm-dialog";
import { getPanelInstanceAttributes } from "./panel-instance-attributes";
import type { WorkspacePlace } from "@/session/workspace-identity";

/**
 * Asks about unsaved changes. What is being thrown away must not be written meanwhile. After a yes, gives back what lets
 * the saves go on, for when the tabs stay all the same; after a no they go on by themselves.
 */
export async function confirmWithoutSaving(
  place: WorkspacePlace,
  tabs: readonly { tabId: string }[],
  question: Parameters<typeof confirmDialog>[0],
): Promise<(() => void) | null> {
  const held = tabs.map(({ tabId }) => getPanelInstanceAttributes({ ...place, tabId }).suspendPendingSave?.());
  const resumeSaves = () => {
    for (const resumeSave of held) resumeSave?.();
  };
  if (await confirmDialog(question)) return resumeSaves;
  resumeSaves();
  return null;
}
