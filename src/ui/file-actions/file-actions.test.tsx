/*
 * Renders the menu with different sets of handlers and compares its rows, read from the page, with
 * one comma-joined string. Order, labels and separators are so checked together. The labels come
 * through the i18n setup imported here, so a change of their wording fails these cases too.
 */
import { render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "../register-themes";
import { ContextMenu } from "../menu/context-menu";
import type { FileActions } from "./file-action-entries";
import { FileActionsContextMenuContent } from "./file-actions-menu";

const act = vi.fn<() => void>();
/**
 * Has a handler for every action, so an entry that is absent was held back by the kind of file,
 * its existence or a missing name, and not for want of a handler.
 */
const everything = {
  onNewFile: act,
  onNewFolder: act,
  onCollapseFolder: act,
  onOpenFile: act,
  onOpenInEditor: act,
  editorTargetName: "Vim",
  onOpenToSide: act,
  onCopyPath: act,
  onCopyRelativePath: act,
  onReveal: act,
  revealTargetName: "Finder",
  onDownload: act,
  onAddToChat: act,
  onRename: act,
  onDuplicate: act,
  onRevert: act,
  onDelete: act,
};

/** What the menu shows, from top to bottom, with "-" for a line. */
function openMenu(actions: FileActions): string[] {
  const { unmount } = render(
    <ContextMenu open compactMode="popover">
      <FileActionsContextMenuContent {...actions} />
    </ContextMenu>,
  );
  // Searches the whole document, as a menu may be mounted outside its parent, and gets the rows in
  // document order.
  const rows = [...document.querySelectorAll('[role="menuitem"], [role="separator"]')];
  const texts = rows.map((row) => (row.getAttribute("role") === "separator" ? "-" : row.textContent));
  // The next case searches the whole document again and must not find these rows.
  unmount();
  return texts;
}

test.each<[string, FileActions, string]>([
  [
    "a file",
    { fileKind: "file", ...everything },
    "New file,New folder,-,Collapse folder,Open file,Open to the side,-,Copy path,Copy relative path,Reveal in Finder,Download,Add to chat,-,Rename,Duplicate,-,Discard changes,Delete",
  ],
  [
    "a deleted file",
    { fileKind: "file", fileExists: false, ...everything },
    "New file,New folder,-,Collapse folder,-,Copy path,Copy relative path,Reveal in Finder,-,Rename,Duplicate,-,Discard changes,Delete",
  ],
  [
    "a folder, on a machine without editors",
    { fileKind: "directory", ...everything, editorTargetName: "", revealTargetName: undefined },
    "New file,New folder,-,Collapse folder,-,Copy path,Copy relative path,-,Rename,Duplicate,-,Discard changes,Delete",
  ],
  ["little", { fileKind: "file", onCopyPath: act, onDelete: act }, "Copy path,-,Delete"],
  ["nothing", { fileKind: "file" }, ""],
])("the menu of %s", (_, actions, expected) => {
  expect(openMenu(actions).join()).toBe(expected);
});
