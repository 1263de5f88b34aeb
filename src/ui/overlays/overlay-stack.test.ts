/*
 * Registers overlays in a list that the module keeps across tests, sends made-up key events
 * through the dispatcher and checks who acted. Each test takes its overlays out again, by Escape
 * or by the returned function, or they would catch the keys of the next one.
 */
import { expect, test, vi } from "vitest";
import {
  closeOnEscape,
  dispatchTopWebOverlayKeyDown,
  hasActiveWebOverlay,
  registerOverlay,
  type OverlayKeyEvent,
} from "./overlay-stack";

function press(key: string, more: Partial<OverlayKeyEvent> = {}): OverlayKeyEvent {
  const modifiers = {
    code: "",
    shiftKey: false,
    ctrlKey: false,
    metaKey: false,
    altKey: false,
    isComposing: false,
    keyCode: 0,
  };
  return { key, ...modifiers, preventDefault() {}, stopPropagation() {}, ...more };
}

test("Escape closes overlays from the top, and each press closes one", () => {
  const closed: string[] = [];
  const open = (name: string, layer: number) => {
    const close = registerOverlay({
      layer,
      onKeyDown: closeOnEscape(() => {
        closed.push(name);
        close();
      }),
    });
  };
  open("dialog", 100);
  open("menu in the dialog", 101);
  open("hover card", 1);
  for (const _ of [1, 2, 3]) {
    const event = press("Escape");
    expect(dispatchTopWebOverlayKeyDown(event)).toBe(true);
    // The app's shortcuts offer the same press once more.
    expect(dispatchTopWebOverlayKeyDown(event)).toBe(true);
    // A repeated Escape is swallowed without asking the handler, or one long press would close two
    // overlays.
    dispatchTopWebOverlayKeyDown(press("Escape", { repeat: true }));
  }
  // Layer 101 goes before 100 and 1, though the hover card came last: age counts only between
  // equal layers.
  expect(closed).toEqual(["menu in the dialog", "dialog", "hover card"]);
  expect(hasActiveWebOverlay()).toBe(false);
  expect(dispatchTopWebOverlayKeyDown(press("Escape"))).toBe(false);
});

test("an Enter that is held down after it has opened an overlay chooses nothing there, and goes on writing lines", () => {
  const onKeyDown = vi.fn<() => boolean>(() => true);
  const close = registerOverlay({ layer: 1, onKeyDown });
  const preventDefault = vi.fn<() => void>();
  const held = { repeat: true, preventDefault };
  expect(dispatchTopWebOverlayKeyDown(press("Enter", held))).toBe(true);
  expect([onKeyDown.mock.calls.length, preventDefault.mock.calls.length]).toEqual([0, 1]);
  dispatchTopWebOverlayKeyDown(press("Enter", { ...held, target: { tagName: "TEXTAREA" } }));
  dispatchTopWebOverlayKeyDown(press("ArrowDown", held));
  // These are the Enter in the textarea and the arrow; the first Enter was answered before the
  // handler.
  expect(onKeyDown).toHaveBeenCalledTimes(2);
  close();
  expect(dispatchTopWebOverlayKeyDown(press("Enter", held))).toBe(false);
});

test.each([{ isComposing: true }, { keyCode: 229 }])("a key of an input method (%o) is not the overlay's", (sign) => {
  const close = registerOverlay({ layer: 1, onKeyDown: () => true });
  // The handler would answer true, so false means that it was not asked.
  expect(dispatchTopWebOverlayKeyDown(press("Enter", sign))).toBe(false);
  close();
});
