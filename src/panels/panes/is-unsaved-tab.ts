import { getPanelInstanceAttributes } from "./panel-instance-attributes";
import { holdsDraft } from "@/session/drafts/holds-draft";
import type { WorkspacePlace } from "@/session/workspace-identity";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";

/**
 * Whether something would be lost with a tab. A first message that is half written counts too, also in a tab that has not
 * been on screen yet.
 */
export function isUnsavedTab(
  place: WorkspacePlace,
  { tabId, target }: Pick<WorkspaceTab, "tabId" | "target">,
): boolean {
  return getPanelInstanceAttributes({ ...place, tabId }).modified || holdsDraft(place.serverId, target);
}
