/*
 * Plays pointer and click events on a bare element and watches which handlers hear of them. A
 * press is told by the click and not by the pointer going up; the second click of a pair and the
 * click after a drag tell of none.
 */
import { fireEvent } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { followPointers } from "./follow-pointers.web";

test("what is pressed hears of it with the click, which else would reach what lies below", () => {
  const element = document.createElement("div");
  // followPointers calls this on every press, and a test DOM may not have it.
  element.setPointerCapture = () => {};
  const names = ["onDrag", "onDragEnd", "onPress", "onDoublePress", "onWheel"] as const;
  const handlers = Object.fromEntries(names.map((name) => [name, vi.fn<() => boolean>()])) as never;
  const { onPress, onDragEnd } = handlers as Record<(typeof names)[number], ReturnType<typeof vi.fn>>;
  followPointers(element, handlers);
  const pointer = { pointerId: 1, button: 0, clientX: 10, clientY: 10 };

  fireEvent.pointerDown(element, pointer);
  fireEvent.pointerUp(element, pointer);
  expect(onPress).not.toHaveBeenCalled();
  fireEvent.click(element, { detail: 1 });
  expect(onPress.mock.calls).toEqual([[{ x: 10, y: 10 }]]);

  fireEvent.pointerDown(element, pointer);
  fireEvent.pointerUp(element, pointer);
  fireEvent.click(element, { detail: 2 });
  fireEvent.pointerDown(element, pointer);
  // From 10 to 90 is far beyond the press radius of 5, so this becomes a drag and its release
  // calls onDragEnd.
  fireEvent.pointerMove(element, { ...pointer, clientX: 90 });
  fireEvent.pointerUp(element, { ...pointer, clientX: 90 });
  fireEvent.click(element, { detail: 1 });
  expect([onPress.mock.calls.length, onDragEnd.mock.calls.length]).toEqual([1, 1]);
});
