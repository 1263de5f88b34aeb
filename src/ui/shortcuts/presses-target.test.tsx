/*
 * Checks on three elements that Enter or Space counts as pressing a control only without Ctrl and
 * only on something pressable.
 */
import { expect, test } from "vitest";
import { pressesTarget } from "./presses-target";

test("Enter and the space bar press a control; elsewhere, or with Ctrl, they do not", () => {
  document.body.innerHTML = `<button><b>Cancel</b></button><div role="menuitem"></div><textarea></textarea>`;
  const enter = {
    key: "Enter",
    code: "NumpadEnter",
    metaKey: false,
    ctrlKey: false,
    altKey: false,
    shiftKey: false,
    repeat: false,
  };
  // The b element counts through the button around it, the div through its role, and the textarea
  // not at all.
  const onEach = (event: typeof enter) =>
    ["b", "div", "textarea"].map((selector) => pressesTarget(event, document.querySelector(selector)));
  expect(onEach(enter)).toEqual([true, true, false]);
  expect(onEach({ ...enter, key: " ", code: "Space" })).toEqual([true, true, false]);
  expect(onEach({ ...enter, ctrlKey: true })).toEqual([false, false, false]);
});
