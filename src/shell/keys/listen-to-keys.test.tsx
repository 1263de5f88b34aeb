/*
 * Sends real DOM key events through listenToKeys and checks which action reaches run, whether the
 * browser's default was prevented and whether the focused control still heard the key. The tests
 * share the two mocks, the stop function and the keyboard store, all of which are set back around
 * each test, on a page that is built anew. The last table asks resolveKeyboardFocusScope directly,
 * on the same page and with no listener.
 */
import { fireEvent } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { buildEffectiveBindings } from "@/ui/shortcuts/effective-bindings";
import type { KeyboardShortcutMatch } from "@/ui/shortcuts/resolve-keyboard-shortcut";
import { getShortcutOverridesStore } from "@/ui/shortcuts/shortcut-overrides-store";
import { resolveKeyboardFocusScope } from "./keyboard-focus-scope";
import { listenToKeys } from "./listen-to-keys";

// Keeps the real functions and merely records their calls, so that a later test can count them.
vi.mock("@/ui/shortcuts/effective-bindings", { spy: true });

const run = vi.fn<(match: KeyboardShortcutMatch, event: KeyboardEvent | null) => boolean>();
const heard = vi.fn<(event: KeyboardEvent) => void>();
const element = (name: string) => document.querySelector<HTMLElement>(name)!;
/**
 * Neither a Mac nor the desktop unless asked, so Ctrl makes the shortcuts and Alt is the modifier
 * that counts as held.
 */
const listen = (isDesktop = false) => listenToKeys({ isMac: false, isDesktop, run, isOnSettings: () => false });
const ctrl = (letter: string) => ({ key: letter, code: `Key${letter.toUpperCase()}`, ctrlKey: true });
const { getState, getInitialState, setState } = keyboardShortcutsStore;

/**
 * Does nothing at first, since afterEach also calls it for tests that never listen.
 */
let stop = () => {};
beforeEach(() => {
  document.body.innerHTML = `
    <div data-testid="message-input-root"><textarea></textarea></div>
    <input><button><b></b></button><div class="xterm"><i tabindex="0"></i></div>
    <div data-testid="command-center-panel"><u tabindex="0"></u></div>`;
  // The app listens on the window in the capture phase, so a key whose propagation it stops never
  // gets here. A key sent to the body itself does not pass these elements either.
  for (const each of document.body.children) each.addEventListener("keydown", (event) => heard(event as KeyboardEvent));
  run.mockReset().mockReturnValue(true);
  heard.mockReset();
});
afterEach(() => {
  stop();
  // The second argument replaces the whole state instead of merging into it.
  setState(getInitialState(), true);
});

const escape = { key: "Escape", code: "Escape" };
const enter = { key: "Enter", code: "Enter" };
const action = (id: string) => expect.objectContaining({ action: id });

// The cases hold the target, the key, what run answers and the outcome. Escape that stops an agent
// runs and is heard all the same, because its binding asks for neither prevention nor a stop.
// Without a name in runs, run must not be called at all, as for Enter on a button or a key in the
// terminal.
test.each([
  ["is done", "textarea", ctrl("b"), true, { runs: "sidebar.toggle.left", isPrevented: true, isHeard: false }],
  [
    "finds nothing to do",
    "textarea",
    ctrl("b"),
    false,
    { runs: "sidebar.toggle.left", isPrevented: false, isHeard: true },
  ],
  ["stops an agent", "textarea", escape, true, { runs: "agent.interrupt", isPrevented: false, isHeard: true }],
  ["composes a word", "textarea", { ...escape, isComposing: true }, true, { isPrevented: false, isHeard: true }],
  ["composes a word in Safari", "textarea", { ...escape, keyCode: 229 }, true, { isPrevented: false, isHeard: true }],
  ["presses a button", "b", enter, true, { isPrevented: false, isHeard: true }],
  ["belongs to the terminal", "i", ctrl("b"), true, { isPrevented: false, isHeard: true }],
])(
  "a key that %s",
  (
    _,
    target,
    key,
    isDone,
    { runs, isPrevented, isHeard }: { runs?: string; isPrevented: boolean; isHeard: boolean },
  ) => {
    stop = listen();
    run.mockReturnValue(isDone);
    // fireEvent gives false when the default was prevented, hence the negation.
    expect(fireEvent.keyDown(element(target), key)).toBe(!isPrevented);
    expect(run.mock.calls.map(([match]) => match.action)).toEqual(runs ? [runs] : []);
    expect(heard).toHaveBeenCalledTimes(isHeard ? 1 : 0);
  },
);

test("a key that is held down does its work once, unless it goes on step by step, and types nothing into what it has opened", () => {
  stop = listen();
  const question = { key: "?", code: "Slash", shiftKey: true };
  const close = { key: "W", code: "KeyW", altKey: true, shiftKey: true };
  const pin = { key: "P", code: "KeyP", ctrlKey: true, shiftKey: true };
  // Which makes a bookmark of the page where the app does not keep it.
  const dictation = { key: "d", code: "KeyD", ctrlKey: true };
  const next = { key: "]", code: "BracketRight", altKey: true };
  for (const key of [question, close, pin, dictation, next]) {
    expect(fireEvent.keyDown(document.body, key)).toBe(false);
    // The repeats go to the field, as if the first press had opened it. They are still prevented,
    // because their code equals the one that was kept at the first press.
    expect(fireEvent.keyDown(element("input"), { ...key, repeat: true })).toBe(false);
  }
  // Ten events make six calls: five first presses and one repeat. The last shortcut alone goes on
  // while held, since its payload has a delta.
  expect(run.mock.calls.map(([match]) => match.action)).toEqual([
    "shortcuts.dialog.toggle",
    "workspace.tab.close.current",
    "workspace.pin",
    "message-input.action",
    "workspace.navigate.relative",
    "workspace.navigate.relative",
  ]);
  // A dialog has had the first of these.
  fireEvent.keyDown(document.body, { ...escape, repeat: true });
  // Still six: a repeated Escape without a first press of its own runs nothing.
  expect(run).toHaveBeenCalledTimes(6);
  // A press that did nothing is not kept, so its repeat goes through to the page.
  run.mockReturnValue(false);
  fireEvent.keyDown(document.body, close);
  expect(fireEvent.keyDown(document.body, { ...close, repeat: true })).toBe(true);
});

test("a dialog that has the keyboard keeps the app behind it as it is", () => {
  stop = listen();
  document.body.insertAdjacentHTML("beforeend", `<div role="dialog" aria-modal="true"><input name="name"></div>`);
  const field = element("[name=name]");
  // Prevented although nothing ran: with Ctrl held, the browser must not act on it either.
  expect(fireEvent.keyDown(field, ctrl("l"))).toBe(false);
  // Enter has no such modifier and is left to the field.
  expect(fireEvent.keyDown(field, enter)).toBe(true);
  expect(run).not.toHaveBeenCalled();
  // With the list of shortcuts open, the check for a dialog gives way, and the same key now runs.
  setState({ shortcutsDialogOpen: true });
  fireEvent.keyDown(field, ctrl("l"));
  expect(run).toHaveBeenCalledOnce();
});

test("while a new shortcut is recorded, and after the end, no key does anything", () => {
  stop = listen();
  getState().setCapturingShortcut(true);
  fireEvent.keyDown(document.body, ctrl("b"));
  // Recording ends before the second press, so that it is stop alone that silences that one.
  getState().setCapturingShortcut(false);
  stop();
  fireEvent.keyDown(document.body, ctrl("b"));
  expect(run).not.toHaveBeenCalled();
});

test("100 typed letters write nothing and build nothing", () => {
  stop = listen();
  const wrote = vi.fn<() => void>();
  const stopStore = keyboardShortcutsStore.subscribe(wrote);
  // Forgets the calls made so far, so that the count covers the typing alone.
  vi.mocked(buildEffectiveBindings).mockClear();
  for (let typed = 0; typed < 100; typed += 1) fireEvent.keyDown(element("textarea"), { key: "a", code: "KeyA" });
  expect([wrote, buildEffectiveBindings, run].map((each) => vi.mocked(each).mock.calls.length)).toEqual([0, 0, 0]);
  // Every letter still reached the field.
  expect(heard).toHaveBeenCalledTimes(100);
  stopStore();
});

test("the key of the numbers counts as held until it is released, Shift comes or the window goes", () => {
  stop = listen();
  const alt = { key: "Alt", code: "AltLeft" };
  // Presses Alt, makes sure it counts as held, lets the given step happen and tells whether it
  // still does.
  const isHeldAfter = (end: () => void) => {
    fireEvent.keyDown(document.body, alt);
    expect(getState().altDown).toBe(true);
    end();
    return getState().altDown;
  };
  expect(isHeldAfter(() => fireEvent.keyUp(document.body, alt))).toBe(false);
  expect(isHeldAfter(() => fireEvent.keyDown(document.body, { key: "Shift", code: "ShiftLeft", altKey: true }))).toBe(
    false,
  );
  expect(isHeldAfter(() => fireEvent.blur(window))).toBe(false);
  // Has to be the last round, as no key is heard after it.
  expect(isHeldAfter(() => stop())).toBe(false);
});

test("a page in a tab of the desktop window hands over the keys that the app asks for, in a chord the next one", async () => {
  const policies: { prefixes: { key?: string }[] }[] = [];
  // Filled in when the listener subscribes to the desktop's events, so it can be called only after
  // listen.
  let press!: (key: object) => void;
  vi.stubGlobal("desktop", {
    platform: "linux",
    events: { on: (_name: string, listener: typeof press) => void (press = listener) },
    browser: { setShortcutPolicy: (policy: (typeof policies)[0]) => policies.push(policy) },
  });
  stop = listen(true);
  // The keys named by the policy that was published last.
  const asks = () => policies.at(-1)!.prefixes.map(({ key }) => key);
  expect(asks()).toContain("b");
  // Makes a chord of two steps. The change of bindings alone publishes a new policy, which now
  // asks for j.
  await getShortcutOverridesStore().getState().setOverride("theme-cycle-ctrl-alt-t-non-mac", "Ctrl+J Ctrl+T");
  expect(asks()).toContain("j");

  const page = { browserId: "1", alt: false, control: true, meta: false, shift: false };
  press({ ...page, key: "j", code: "KeyJ" });
  // In the middle of the chord only its next step is asked for; once that has come, the first
  // steps are back.
  expect(asks()).toEqual(["t"]);
  press({ ...page, key: "t", code: "KeyT" });
  // The event is null because the key came from a page and not from this window.
  expect(run).toHaveBeenCalledExactlyOnceWith(action("theme.cycle"), null);
  expect(asks()).toContain("b");
  // A key that is not a string is no valid input and is ignored.
  press({ ...page, key: 5 });
  expect(run).toHaveBeenCalledOnce();

  // The same chord in the app's own window: its first step is never typed.
  expect(fireEvent.keyDown(element("textarea"), ctrl("j"))).toBe(false);
  // The held first step is swallowed without moving the chord on, so the t that follows still
  // completes it.
  expect(fireEvent.keyDown(element("textarea"), { ...ctrl("j"), repeat: true })).toBe(false);
  fireEvent.keyDown(element("textarea"), ctrl("t"));
  expect(run).toHaveBeenCalledTimes(2);
  // The overrides outlive the test, so they are taken back here.
  await getShortcutOverridesStore().getState().resetAll();
  vi.unstubAllGlobals();
});

// Each row gives the element, then the scope with the command center closed and open. The message
// field and the terminal keep theirs in both; the plain input turns from editable to
// command-center. The element in the panel counts as other while the command center is closed.
test.each([
  ["textarea", "message-input", "message-input"],
  ["input", "editable", "command-center"],
  ["b", "other", "command-center"],
  ["i", "terminal", "terminal"],
  ["u", "other", "command-center"],
])("in %s the focus is in %s, with the command center open in %s", (name, closed, open) => {
  const target = element(name);
  expect(resolveKeyboardFocusScope({ target, commandCenterOpen: false })).toBe(closed);
  expect(resolveKeyboardFocusScope({ target, commandCenterOpen: true })).toBe(open);
});
