/*
 * Drives the border hook through a bare separator with simulated pointer events and checks which
 * distances it reports and how often it finishes. Both tests share the two mocks, so the second
 * clears them first.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { dispatchTopWebOverlayKeyDown } from "@/ui/overlays/overlay-stack";
import { useBorderDrag } from "./use-border-drag";

const move = vi.fn<(distance: number) => void>();
const finish = vi.fn<() => void>();

/** Whether that was for what is open or dragged alone. */
const pressEscape = () => dispatchTopWebOverlayKeyDown(new KeyboardEvent("keydown", { key: "Escape" }));

function Border() {
  const { handlers } = useBorderDrag({ axis: "x", hoverDelay: 0, start: () => ({ move, finish }) });
  return <div role="separator" {...handlers} />;
}

test("a border follows the pointer that has taken it, and selects no text", () => {
  render(<Border />);
  const border = screen.getByRole("separator");
  // The hook captures the pointer on every press it accepts, and the test's DOM may not offer that
  // method.
  border.setPointerCapture = () => {};
  const finger = { pointerId: 1, pointerType: "touch", clientX: 100 };
  // False: what the page would do by itself is prevented.
  expect(fireEvent.pointerDown(border, finger)).toBe(false);
  // 10 px is past the 6 px a finger needs, so the drag starts here and reports the whole 10.
  fireEvent.pointerMove(border, { ...finger, clientX: 110 });
  // The second finger is ignored from press to release, since the border remembers the pointer
  // that took it.
  const other = { ...finger, pointerId: 2, clientX: 300 };
  fireEvent.pointerDown(border, other);
  fireEvent.pointerMove(border, other);
  fireEvent.pointerUp(border, other);
  expect(finish).not.toHaveBeenCalled();
  fireEvent.pointerMove(border, { ...finger, clientX: 120 });
  fireEvent.pointerUp(border, finger);
  // Browsers send this after a release; by then nothing is held, so finish is not called again.
  fireEvent.lostPointerCapture(border, finger);
  expect(move.mock.calls).toEqual([[10], [20]]);
  expect(finish).toHaveBeenCalledOnce();
});

test("Escape puts a border back that is being dragged, and is heard by nobody else", () => {
  move.mockClear();
  finish.mockClear();
  render(<Border />);
  const border = screen.getByRole("separator");
  border.setPointerCapture = () => {};
  const mouse = { pointerId: 1, pointerType: "mouse", clientX: 100 };
  fireEvent.pointerDown(border, mouse);
  fireEvent.pointerMove(border, { ...mouse, clientX: 120 });
  const answers: boolean[] = [];
  act(() => void answers.push(pressEscape()));
  // Escape has already let go of the border, so this move and the release count for nothing.
  fireEvent.pointerMove(border, { ...mouse, clientX: 140 });
  fireEvent.pointerUp(border, mouse);
  expect(move.mock.calls).toEqual([[20], [0]]);
  expect(finish).toHaveBeenCalledOnce();
  // The first Escape was taken by the drag; the second finds nothing registered and returns false.
  expect([...answers, pressEscape()]).toEqual([true, false]);
});
