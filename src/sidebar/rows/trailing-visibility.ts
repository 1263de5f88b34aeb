import type { ClientSettings } from "@/ui/settings/client-settings";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";

type TrailingSetting = ClientSettings["sidebarWorkspaceTrailing"];

export function hasSidebarWorkspaceTrailing(
  { diffStat, statusEnteredAt }: Pick<SidebarWorkspaceEntry, "diffStat" | "statusEnteredAt">,
  trailing: TrailingSetting,
): boolean {
  if (trailing === "diff") return Boolean(diffStat);
  return trailing === "timestamp" && statusEnteredAt !== null;
}

interface TrailingState {
  /** Whether there is something to show. */
  hasContent: boolean;
  /** By a mouse, or by the keyboard that is at work in the row. */
  isHovered: boolean;
  isTouchPlatform: boolean;
  /** The row shows its number, in the same place. */
  showShortcut: boolean;
}

/** What stands at the end of a row's first line. Nothing in the row moves when a number or the menu button comes. */
export function resolveTrailingActionVisibility({
  hasContent,
  isHovered,
  isTouchPlatform,
  showShortcut,
}: TrailingState) {
  const showKebab = (isHovered || isTouchPlatform) && !showShortcut;
  return {
    /** "hidden" keeps its width. */
    trailingPresentation: !hasContent || isTouchPlatform ? "absent" : showShortcut ? "hidden" : "visible",
    showKebab,
    showScrim: showKebab && isHovered,
  } as const;
}
