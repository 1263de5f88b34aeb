import { useTranslation } from "react-i18next";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { Ellipsis } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { TabMenuItems } from "../tab-strip/tab-menu-items";
import type { WorkspaceTabActions } from "../tab-strip/workspace-tab-actions";

interface Props {
  tab: WorkspacePaneTabDescriptor;
  /** The tabs of the list that the menu belongs to. */
  tabs: readonly WorkspacePaneTabDescriptor[];
  label: string;
  actions: WorkspaceTabActions;
}

/** What can be done to a tab, behind a button of its own: fingers have no second mouse button. */
export function MobileTabTrailingAccessory({ tab, tabs, label, actions }: Props) {
  const { t } = useTranslation();
  const menuTestIDBase = `workspace-tab-menu-${tab.tabId}`;
  return (
    <DropdownMenu compactMode="sheet">
      <IconMenuTrigger
        icon={Ellipsis}
        label={t("workspace.tabs.menu.openFor", { label })}
        size="small"
        compact
        testID={`${menuTestIDBase}-trigger`}
      />
      <DropdownMenuContent side="bottom" align="end" width={220} sheetTitle={label} testID={menuTestIDBase}>
        <TabMenuItems surface="mobile" tab={tab} tabs={tabs} menuTestIDBase={menuTestIDBase} actions={actions} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
