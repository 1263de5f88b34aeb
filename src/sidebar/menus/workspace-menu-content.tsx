/*
 * Puts a workspace's actions and the label pages they lead to on one menu surface. Alignment,
 * sheet title and test id go to the surface, the rest to the items; the pages take their workspace
 * and its labels from the entry.
 */
import { MenuSurface } from "@/ui/menu/menu-surface";
import type { MenuSurfaceProps } from "@/ui/menu/menu-surface-props";
import { useWorkspaceLabelMenuPages } from "./workspace-label-pages";
import { WorkspaceMenuItems, type WorkspaceMenuProps } from "./workspace-menu-items";

type Props = WorkspaceMenuProps & Pick<MenuSurfaceProps, "align" | "sheetTitle" | "testID">;

/** A workspace's menu, whether a button or the pointer has opened it. */
export function WorkspaceMenuContent({ align, sheetTitle, testID, ...menu }: Props) {
  const pages = useWorkspaceLabelMenuPages(menu.entry);
  return (
    <MenuSurface align={align} sheetTitle={sheetTitle} testID={testID} width={260} pages={pages}>
      <WorkspaceMenuItems {...menu} />
    </MenuSurface>
  );
}
