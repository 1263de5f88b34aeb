/*
 * Lists a host's labels as rows that give a label to the workspace or take it away, followed by
 * the way to the page for a new one. A model stands between the stores and the rows: an effect
 * feeds it labels, assigned names and the online state, and a press calls its toggle. What is
 * drawn comes back from its snapshot, while its writes go out through the label controller.
 */
import { useEffect, useState, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { workspaceLabelKey } from "@/protocol/workspace-labels";
import { useWorkspaceLabelProjection } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { createWorkspaceLabelPickerModel } from "@/replica/directory/workspace-labels/workspace-label-picker-model";
import { workspaceLabels } from "@/replica/directory/workspace-labels/workspace-labels-controller";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { Plus } from "@/ui/icons";
import { MenuItem } from "@/ui/menu/menu-item";
import { MenuHint, MenuSeparator } from "@/ui/menu/menu-rows";
import { MenuSubTrigger } from "@/ui/menu/menu-sub-trigger";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { WorkspaceLabelDot } from "@/ui/workspace-labels/workspace-label-dot";

/**
 * Kept here because workspace-label-pages imports this file; the other way round, the two would
 * import each other.
 */
export const WORKSPACE_LABEL_CREATE_PAGE_ID = "workspaceLabelsCreate";

/** All labels, with a tick on those of the workspace. A tick changes once the host has reported the change. */
export function WorkspaceLabelPickerPage({ serverId, workspaceId, assigned }: WorkspacePlace & { assigned: string[] }) {
  const { t } = useTranslation();
  const { labels, targetHost } = useWorkspaceLabelProjection(serverId);
  // Made once and kept across redraws, along with its pending names and error. The first serverId
  // and workspaceId stay bound in mutate, so another workspace needs a fresh mount of this page.
  const [model] = useState(() =>
    createWorkspaceLabelPickerModel({
      mutate: (change) => workspaceLabels.setAssignment({ serverId, workspaceId, ...change }),
    }),
  );
  const online = targetHost?.status === "online";
  // React takes what sync returns for the effect's cleanup, so it has to return nothing or a
  // function.
  useEffect(() => model.sync({ labels, assigned, online }), [model, labels, assigned, online]);
  // Both functions are passed without their object, so they must work without "this". The snapshot
  // has to stay the same object until something changes, or React would draw again without end.
  const { rows, error, pendingNames } = useSyncExternalStore(model.subscribe, model.snapshot);
  // A failed change is shown before a failed load; with neither, this is null and no hint is
  // drawn.
  const problem = error ?? (targetHost?.error ? t("workspaceLabels.errors.load") : null);
  return (
    <>
      {rows.map(({ name, color, assigned: isAssigned }) => (
        <MenuItem
          key={name}
          leading={<WorkspaceLabelDot color={color} />}
          selected={isAssigned}
          disabled={!online}
          status={pendingNames.includes(workspaceLabelKey(name)) ? "pending" : "idle"}
          closeOnSelect={false}
          testID={`workspace-label-picker-row-${name}`}
          onSelect={() => void model.toggle({ name, color }, !isAssigned)}
        >
          {name}
        </MenuItem>
      ))}
      {rows.length > 0 && <MenuSeparator />}
      <MenuSubTrigger
        id={WORKSPACE_LABEL_CREATE_PAGE_ID}
        leading={<ThemedIcon icon={Plus} size={14} color={foregroundMuted} />}
        disabled={!online}
        testID="workspace-label-picker-create"
      >
        {t("workspaceLabels.create")}
      </MenuSubTrigger>
      {problem && <MenuHint testID="workspace-label-picker-error">{problem}</MenuHint>}
      {targetHost?.status === "unsupported" && <MenuHint>{t("workspaceLabels.updateHostUse")}</MenuHint>}
    </>
  );
}
