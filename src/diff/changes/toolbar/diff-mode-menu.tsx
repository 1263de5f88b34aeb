/*
 * Draws a dropdown whose trigger names the current comparison and whose two entries switch it. The
 * choice belongs to the parent: an entry calls its handler, and the trigger and the selected mark
 * follow once a new `diffMode` comes in. Trigger, menu and entries build their test IDs from one
 * prefix.
 */
import { useTranslation } from "react-i18next";
import {
  toolbarLabelTriggerStyle,
  ToolbarTriggerChevron,
  ToolbarTriggerLabel,
} from "@/git/branches/toolbar-label-select-trigger";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/ui/menu/dropdown-menu";

interface Props {
  diffMode: WorkingDiffComparison;
  /** Names the branches that are compared. */
  committedDescription: string | undefined;
  /**
   * With the default prefix the IDs are, for example, "changes-diff-status-trigger" and
   * "changes-diff-mode-committed". Another prefix keeps two of these menus apart.
   */
  testIDPrefix?: string;
  onSelectUncommitted: () => void;
  /**
   * Called by the entry labelled as committed: the mode "base" goes by that name in the texts and
   * test IDs.
   */
  onSelectBase: () => void;
}

/** Chooses what a checkout is compared with. */
export function DiffModeMenu(props: Props) {
  const { diffMode, committedDescription, testIDPrefix = "changes-diff", onSelectUncommitted, onSelectBase } = props;
  const { t } = useTranslation();
  const uncommitted = t("workspace.git.diff.uncommitted");
  const committed = t("workspace.git.diff.committed");
  const title = t("workspace.git.diff.diffMode");
  // Also goes into the accessibility label, so that a screen reader hears the current choice along
  // with the title.
  const shown = diffMode === "uncommitted" ? uncommitted : committed;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        testID={`${testIDPrefix}-status-trigger`}
        accessibilityLabel={`${title}: ${shown}`}
        hitSlop={8}
        style={toolbarLabelTriggerStyle}
      >
        {({ hovered, open }) => (
          <>
            <ToolbarTriggerLabel isLit={hovered || open}>{shown}</ToolbarTriggerLabel>
            <ToolbarTriggerChevron />
          </>
        )}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" width={260} sheetTitle={title} testID={`${testIDPrefix}-status-menu`}>
        <DropdownMenuItem
          selected={diffMode === "uncommitted"}
          testID={`${testIDPrefix}-mode-uncommitted`}
          onSelect={onSelectUncommitted}
        >
          {uncommitted}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem
          selected={diffMode === "base"}
          description={committedDescription}
          testID={`${testIDPrefix}-mode-committed`}
          onSelect={onSelectBase}
        >
          {committed}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
