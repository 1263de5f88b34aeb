/*
 * Draws the button that opens a workspace's menu, and the menu itself. The caller holds the open
 * state and is told of changes through onOpenChange; what else it passes goes on to the menu
 * content as it is.
 */
import { useTranslation } from "react-i18next";
import { DropdownMenu } from "@/ui/menu/dropdown-menu";
import { useEver } from "@/ui/use-ever";
import { useRowLook } from "../rows/row-look";
import { KebabTrigger } from "./kebab-trigger";
import { WorkspaceMenuContent } from "./workspace-menu-content";
import type { WorkspaceMenuProps } from "./workspace-menu-items";

interface Props extends WorkspaceMenuProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** The button at the end of a workspace's row, with its menu. */
export function WorkspaceKebabMenu({ open, onOpenChange, ...menu }: Props) {
  const { t } = useTranslation();
  const { isTouchPlatform } = useRowLook();
  // While this is false the content is not mounted, so its hooks for labels, read state and
  // archiving do not run for the row.
  const wasOpen = useEver(open);
  const label = t("sidebar.workspace.actions.menu");
  return (
    <DropdownMenu compactMode="sheet" open={open} onOpenChange={onOpenChange}>
      <KebabTrigger
        label={label}
        isForFingers={isTouchPlatform}
        testID={`sidebar-workspace-kebab-${menu.entry.workspaceKey}`}
      />
      {wasOpen && <WorkspaceMenuContent {...menu} align="end" sheetTitle={label} />}
    </DropdownMenu>
  );
}
