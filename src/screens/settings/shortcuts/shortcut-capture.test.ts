/*
 * Checks how key events become recorded steps, by folding each list of events through captureKey
 * from an empty recording and comparing what is left at the end.
 */
import { expect, test } from "vitest";
import { captureKey } from "./shortcut-capture";

const up = { key: "", code: "", metaKey: false, ctrlKey: false, altKey: false, shiftKey: false, repeat: false };
const control = { ...up, key: "Control", code: "ControlLeft", ctrlKey: true };
const controlK = { ...control, key: "k", code: "KeyK" };
const backspace = { ...up, key: "Backspace", code: "Backspace" };
const escape = { ...up, key: "Escape", code: "Escape" };

// In the third row Ctrl alone only waits, Ctrl+K becomes a step, Escape becomes another, and the
// last Ctrl waits again.
test.each([
  [[backspace], [], null],
  [[control], [], "Ctrl"],
  [[control, controlK, escape, control], ["Ctrl+K", "Escape"], "Ctrl"],
  [[control, controlK, escape, backspace], ["Ctrl+K"], null],
  [[{ ...backspace, ctrlKey: true }], ["Ctrl+Backspace"], null],
])("%j is recorded as %j, with %j held", (events, combos, heldModifiers) => {
  const start = { bindingId: "b", combos: [], heldModifiers: null };
  expect(events.reduce(captureKey, start)).toEqual({ bindingId: "b", combos, heldModifiers });
});
