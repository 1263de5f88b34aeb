import { expect, test } from "vitest";
import { buildEffectiveBindings } from "./effective-bindings";
import { filterShortcutHelpSections } from "./filter-shortcut-help";
import { buildKeyboardShortcutHelpSections } from "./shortcut-help";

const jump = "workspace-jump-index";
const prefix = "settings.shortcuts.help.";

test.each([
  ["cmd+1", true, [jump]],
  // Option and Command with the number, which go to a tab, end with it too.
  ["⌘1", true, [jump, "workspace-tab-jump-index"]],
  ["ctrl+1", true, []],
  [" Control 1 ", false, [jump]],
  ["cmd+1", false, []],
  // The person's own key, and no longer the default one.
  ["alt+j", false, ["toggle-settings"]],
  ["ctrl+,", false, []],
  // By the name of the section, whatever its rows are called.
  ["layout", false, ["toggle-left-sidebar", "toggle-right-sidebar", "toggle-both-sidebars", "toggle-focus"]],
  ["cycletheme", false, ["cycle-theme"]],
])("the search for %s (on a Mac: %s) finds %o", (query, isMac, found) => {
  const bindings = buildEffectiveBindings({
    "settings-toggle-ctrl-comma-non-mac": "Alt+J",
    "theme-cycle-ctrl-alt-t-non-mac": null,
  });
  const sections = filterShortcutHelpSections({
    sections: buildKeyboardShortcutHelpSections({ isMac, isDesktop: true }, bindings),
    query,
    translate: (key) => key.replace(prefix, ""),
    shortcutOs: isMac ? "mac" : "non-mac",
  });
  expect(sections.flatMap(({ rows }) => rows.map(({ id }) => id))).toEqual(found);
});
