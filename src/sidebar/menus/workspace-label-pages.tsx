/*
 * Builds the two pages that a workspace's menu can turn to: the label picker and the form for a
 * new label. A page is reached by its id, which a MenuSubTrigger names: the one in
 * WorkspaceMenuItems leads to the picker, and the one in the picker to the form.
 */
import { useTranslation } from "react-i18next";
import type { WorkspacePlace } from "@/session/workspace-identity";
import type { MenuPageEntry } from "@/ui/menu/menu-surface-props";
import { WorkspaceLabelCreatePage } from "./workspace-label-create-page";
import { WORKSPACE_LABEL_CREATE_PAGE_ID, WorkspaceLabelPickerPage } from "./workspace-label-picker-page";

export const WORKSPACE_LABEL_PAGE_ID = "workspaceLabels";

/** The pages of a workspace's menu on which its labels are ticked, and new ones made. */
export function useWorkspaceLabelMenuPages({
  serverId,
  workspaceId,
  labels,
}: WorkspacePlace & { labels: string[] }): MenuPageEntry[] {
  const { t } = useTranslation();
  // Callers may hand over a whole entry, as WorkspaceMenuContent does; just these two ids go on to
  // the pages.
  const place = { serverId, workspaceId };
  return [
    {
      id: WORKSPACE_LABEL_PAGE_ID,
      title: t("workspaceLabels.title"),
      content: <WorkspaceLabelPickerPage {...place} assigned={labels} />,
    },
    {
      id: WORKSPACE_LABEL_CREATE_PAGE_ID,
      title: t("workspaceLabels.create"),
      hoverIntent: false,
      content: <WorkspaceLabelCreatePage {...place} />,
    },
  ];
}
