import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { useRowArchive, type ArchivedRow } from "./use-row-archive";

/** Stands in the row of the workspace on screen, and lets the keyboard archive that. */
export function ArchiveKey(row: ArchivedRow): null {
  const archive = useRowArchive({ ...row, isSelected: true });
  useKeyboardActionHandler({
    handlerId: `workspace-archive-${row.entry.workspaceKey}`,
    actions: ["workspace.archive"],
    priority: 0,
    enabled: !row.isArchiving,
    handle() {
      archive();
      return true;
    },
  });
  return null;
}
