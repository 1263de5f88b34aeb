/*
 * Checks single key presses as different keyboards and systems report them. Each row of the table
 * is used twice: once against the defaults, and once by writing the press as a combo, giving that
 * combo to another action and pressing the same key again. The tests after the table cover typing,
 * held keys and modifiers alone. All presses go through one helper that starts from the idle
 * state, so no test depends on an earlier key.
 */
import { describe, expect, test } from "vitest";
import { buildEffectiveBindings } from "./effective-bindings";
import { idleChordState, resolveKeyboardShortcut } from "./resolve-keyboard-shortcut";
import type { KeyboardFocusScope } from "./shortcut-bindings";
import { heldModifiersFromEvent, keyboardEventToComboString, type ShortcutKeyEvent } from "./shortcut-combo";

const places = {
  "Mac window": { isMac: true, isDesktop: true },
  "Mac page": { isMac: true, isDesktop: false },
  window: { isMac: false, isDesktop: true },
  page: { isMac: false, isDesktop: false },
};

function press(held: string, key: string, code: string): ShortcutKeyEvent {
  // The names stand in the order of the variables on the left; changing one side alone would swap
  // modifiers. A substring test is enough, as no name is part of another.
  const [metaKey, ctrlKey, altKey, shiftKey] = ["Cmd", "Ctrl", "Alt", "Shift"].map((name) => held.includes(name));
  return { key, code, metaKey: metaKey!, ctrlKey: ctrlKey!, altKey: altKey!, shiftKey: shiftKey!, repeat: false };
}

/**
 * A row that names a place missing from the object above fails the type check.
 */
type Place = keyof typeof places;

/** What each system sends for a key, what that means, and how the key is written as a custom shortcut. */
const cases: [keyboard: string, place: Place, held: string, key: string, code: string, means: string, own: string][] = [
  ["American", "Mac window", "Cmd", "1", "Digit1", "workspace.navigate.index 1", "Cmd+1"],
  ["American", "Mac window", "Cmd", "0", "Digit0", "", "Cmd+0"],
  ["American", "Mac window", "Cmd+Shift", "k", "KeyK", "", "Cmd+Shift+K"],
  ["American", "Mac window", "Cmd+Shift", "|", "Backslash", "workspace.pane.split.down", "Cmd+Shift+\\"],
  ["American", "Mac window", "Cmd+Alt", "†", "KeyT", "theme.cycle", "Cmd+Alt+T"],
  ["American", "Mac page", "Alt", "“", "BracketLeft", "workspace.navigate.relative -1", "Alt+["],
  ["American", "Mac page", "Alt+Shift", "”", "BracketLeft", "workspace.tab.navigate.relative -1", "Alt+Shift+["],
  ["American", "Mac page", "Alt+Shift", "„", "KeyW", "workspace.tab.close.current", "Alt+Shift+W"],
  ["American", "Mac page", "Alt", "£", "Digit3", "workspace.navigate.index 3", "Alt+3"],
  ["American", "Mac page", "Alt", "Dead", "KeyE", "", "Alt+E"],
  ["American", "window", "Ctrl", "3", "Numpad3", "workspace.navigate.index 3", "Ctrl+3"],
  ["American", "page", "Shift", "?", "Slash", "shortcuts.dialog.toggle", "Shift+/"],
  ["French", "window", "Ctrl", "z", "KeyW", "", "Ctrl+Z"],
  ["French", "window", "Ctrl", "w", "KeyZ", "workspace.tab.close.current", "Ctrl+W"],
  ["French", "window", "Ctrl", ",", "KeyM", "settings.toggle", "Ctrl+,"],
  ["French", "window", "Ctrl", ";", "Comma", "", "Ctrl+;"],
  ["French", "window", "Ctrl", "$", "BracketRight", "workspace.navigate.relative 1", "Ctrl+$"],
  ["French", "page", "Alt", "é", "Digit2", "workspace.navigate.index 2", "Alt+2"],
  ["French", "page", "Alt+Shift", "Z", "KeyW", "", "Alt+Shift+Z"],
  ["French", "page", "Shift", "?", "KeyM", "shortcuts.dialog.toggle", "Shift+?"],
  ["German", "window", "Ctrl", "+", "BracketRight", "", "Ctrl++"],
  ["Russian", "window", "Ctrl", "л", "KeyK", "command-center.toggle", "Ctrl+K"],
  ["Russian", "window", "Ctrl", "б", "Comma", "settings.toggle", "Ctrl+,"],
  ["Japanese", "window", "Ctrl", "[", "BracketRight", "workspace.navigate.relative -1", "Ctrl+["],
  ["Japanese", "Mac page", "Cmd", "]", "Backslash", "", "Cmd+]"],
];

/** The action and what goes with it; empty for none. */
function resolve(
  event: ShortcutKeyEvent,
  place: Place,
  own: Record<string, string> = {},
  focusScope: KeyboardFocusScope = "other",
) {
  // With the command center closed, only the place and the focus decide which bindings count.
  const context = { ...places[place], focusScope, commandCenterOpen: false };
  const bindings = buildEffectiveBindings(own);
  const { match } = resolveKeyboardShortcut({
    event,
    context,
    chordState: idleChordState,
    // Nothing to do: the defaults and the own keys used here have one step each, so no timer is
    // started.
    onChordReset() {},
    bindings,
  });
  // The values of the payload follow the action: { index: 3 } gives "workspace.navigate.index 3",
  // { delta: -1 } ends in "-1", and no payload leaves the action alone.
  return match ? [match.action, ...Object.values(match.payload ?? {})].join(" ") : "";
}

describe.each(cases)("a %s keyboard, %s: %s %s (%s)", (_, place, held, key, code, means, own) => {
  const event = press(held, key, code);

  test("does what the key says", () => expect(resolve(event, place)).toBe(means));

  test("can be somebody's own shortcut", () => {
    // The written combo and the parsed one have to agree: what is recorded from this event must
    // match the same event below.
    expect(keyboardEventToComboString(event)).toBe(own);
    // The first of all bindings, so that no other takes the key.
    const id = places[place].isMac ? "agent-new-cmd-shift-o-mac" : "agent-new-ctrl-shift-o-non-mac";
    // For "Cmd+1" the workspace binding matches too, but the resolver keeps the first complete
    // match, and these ids stand at the head of the list.
    expect(resolve(event, place, { [id]: own })).toBe("agent.new");
  });
});

test("what is being typed is no shortcut", () => {
  // A German Mac has its brackets behind Option, and Windows writes "é" with Alt and 130.
  const bracket = press("Alt", "[", "Digit5");
  expect(resolve(bracket, "Mac page", {}, "message-input")).toBe("");
  // With the focus outside text nothing is being written, so the place of the key, Digit5, counts
  // and gives 5.
  expect(resolve(bracket, "Mac page")).toBe("workspace.navigate.index 5");
  // Off the Mac, Alt does not count as writing here; it is the digit check that turns down the
  // number pad when Alt is held alone.
  expect(resolve(press("Alt", "1", "Numpad1"), "page", {}, "message-input")).toBe("");
  const own = { "agent-new-ctrl-shift-o-non-mac": "G" };
  expect(resolve(press("", "g", "KeyG"), "page", own, "message-input")).toBe("");
  expect(resolve(press("", "g", "KeyG"), "page", own)).toBe("agent.new");
});

test("a key that is held down opens a dialog once", () => {
  // The same press without repeat toggles the dialog, as a row of the table shows.
  expect(resolve({ ...press("Shift", "?", "Slash"), repeat: true }, "page")).toBe("");
});

test("Shift and Tab count where the system has no name for them", () => {
  // The key's name says nothing, so the match comes from the code. The name is longer than one
  // character, so it does not count as typing in the message input either.
  const event = press("Shift", "Unidentified", "Tab");
  expect(resolve(event, "page", {}, "message-input")).toBe("message-input.action mode-cycle");
});

test("modifiers alone are no shortcut yet", () => {
  const event = press("Ctrl+Shift", "Shift", "ShiftLeft");
  expect([keyboardEventToComboString(event), heldModifiersFromEvent(event)]).toEqual([null, "Ctrl+Shift"]);
});
