/*
 * Runs presses and overrides through the code that resolves, lists and hands over shortcuts, with
 * effective bindings as the common input. The helper below plays the caller: it keeps the chord
 * state between presses, as the resolver stores none itself. The clock is fake, so a chord's wait
 * can be measured to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { buildBrowserKeyboardPolicy } from "./browser-keyboard-policy";
import { buildEffectiveBindings } from "./effective-bindings";
import { idleChordState, resolveKeyboardShortcut } from "./resolve-keyboard-shortcut";
import type { KeyboardFocusScope } from "./shortcut-bindings";
import {
  buildKeyboardShortcutHelpSections,
  getWorkspaceIndexJumpModifierKey,
  resolveShortcutKeysForAction,
} from "./shortcut-help";

// A begun chord waits on setTimeout, so the clock has to be fake before the first press.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const macWindow = { isMac: true, isDesktop: true };

/** Gives what presses a key with Command held and tells what it did, and what a page in a tab hands over by then. */
function listen(overrides: Record<string, string | null>, focusScope: KeyboardFocusScope = "other") {
  const bindings = buildEffectiveBindings(overrides);
  let chordState = idleChordState;
  // The code made up here fits letters only: "k" gives KeyK, while Comma and MetaLeft must be
  // passed.
  const press = (key: string, code = `Key${key.toUpperCase()}`) => {
    const { match, nextChordState, preventDefault } = resolveKeyboardShortcut({
      event: { key, code, metaKey: true, ctrlKey: false, altKey: false, shiftKey: false, repeat: false },
      context: { ...macWindow, focusScope, commandCenterOpen: false },
      chordState,
      onChordReset: () => (chordState = idleChordState),
      bindings,
    });
    // Kept after every key: a broken or finished chord gives the idle state, a modifier alone
    // gives the pending one back.
    chordState = nextChordState;
    // The outer preventDefault is true only for a step on the way; a finished shortcut carries its
    // own inside match.
    return preventDefault ? "on the way" : (match?.action ?? null);
  };
  const handedOver = () => buildBrowserKeyboardPolicy({ ...macWindow, bindings, chordState }).prefixes;
  return { press, handedOver };
}

test("a chord goes before a shortcut on its first keys, and waits for the next ones a while", () => {
  // Command and K alone already toggles the command center, so both shortcuts begin with the same
  // key.
  const { press, handedOver } = listen({ "settings-toggle-cmd-comma-mac": "Cmd+K Cmd+S" });
  expect([press("k"), press("Meta", "MetaLeft")]).toEqual(["on the way", null]);
  expect(handedOver().map(({ code }) => code)).toEqual(["KeyS"]);
  expect(press("s")).toBe("settings.toggle");

  // The key that breaks it is lost.
  expect([press("k"), press("b"), press("b")]).toEqual(["on the way", null, "sidebar.toggle.left"]);

  press("k");
  vi.advanceTimersByTime(1499);
  expect(press("s")).toBe("settings.toggle");
  press("k");
  // At 1500 the timer has put the state back to idle, so S is tried as a first key, which no
  // binding has.
  vi.advanceTimersByTime(1500);
  expect(press("s")).toBeNull();
  expect(vi.getTimerCount()).toBe(0);
});

test("own keys work and show in place of the defaults; a taken one has none, a damaged one the default", () => {
  const overrides = {
    "sidebar-toggle-left-mac-cmd-b": null,
    "settings-toggle-cmd-comma-mac": "Hyper+J",
    "workspace-pane-focus-left-cmd-shift-left": "Cmd+J",
    "workspace-navigate-index-cmd-digit-mac": "Ctrl+4",
  };
  // In a text field the default Cmd+Shift+ArrowLeft would rest; the own Cmd+J counts because an
  // override drops that condition.
  const { press } = listen(overrides, "editable");
  expect([press("b"), press(",", "Comma"), press("j")]).toEqual([null, "settings.toggle", "workspace.pane.focus.left"]);
  const ids = [
    "toggle-left-sidebar",
    "toggle-settings",
    "workspace-pane-focus-left",
    "workspace-jump-index",
    "show-shortcuts",
    "unknown",
  ];
  expect(ids.map((id) => resolveShortcutKeysForAction(id, overrides, macWindow))).toEqual([
    null,
    [["meta", ","]],
    [["meta", "J"]],
    [["ctrl", "1-9"]],
    [["?"]],
    null,
  ]);
  expect(getWorkspaceIndexJumpModifierKey(macWindow)).toBe("Meta");
  expect(getWorkspaceIndexJumpModifierKey(macWindow, buildEffectiveBindings(overrides))).toBe("Control");
});

test("the list has each shortcut of the system once", () => {
  const counts = [true, false].map((isMac) =>
    buildKeyboardShortcutHelpSections({ isMac, isDesktop: false }).map(({ rows }) => rows.length),
  );
  // The 11 rows between 20 and 9 are the pane shortcuts, which have Mac keys only: two split, four
  // focus, four move a tab, one closes.
  expect(counts).toEqual([
    [5, 7, 20, 4, 6],
    [5, 7, 9, 4, 6],
  ]);
  // Browsers keep it to themselves.
  expect(resolveShortcutKeysForAction("new-workspace", {}, { isMac: false, isDesktop: false })).toBeNull();
});

test("a page in a tab keeps what it needs itself", () => {
  const bindings = buildEffectiveBindings({ "workspace-tab-close-current-ctrl-w-non-mac": null });
  const onMac = buildBrowserKeyboardPolicy({ ...macWindow, bindings }).prefixes;
  const codes = onMac.map(({ code }) => code);
  expect(codes).toContain("KeyK");
  for (const code of ["Escape", "Enter", "Space", "Tab", "Slash"]) expect(codes).not.toContain(code);
  expect(onMac).not.toContainEqual(expect.objectContaining({ code: "BracketLeft", alt: false }));

  const { prefixes, menuPrefixes } = buildBrowserKeyboardPolicy({ isMac: false, isDesktop: true, bindings });
  const closing = { code: "KeyW", key: "w", control: true, meta: false, alt: false, shift: false };
  // The closing key comes last in the menu's list even though the person has taken it from its
  // binding.
  expect(menuPrefixes).toEqual([...prefixes, closing]);
});
