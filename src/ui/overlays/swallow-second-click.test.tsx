/*
 * Checks that one call swallows at most the next click, and only if its `detail` is 2 or more.
 */
import { fireEvent } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { swallowSecondClick } from "./swallow-second-click";

test("what lies below hears each click but the second one of a double click", () => {
  const heard = vi.fn<() => void>();
  document.body.addEventListener("click", heard);
  swallowSecondClick();
  fireEvent.click(document.body, { detail: 2 });
  expect(heard).not.toHaveBeenCalled();
  fireEvent.click(document.body, { detail: 2 });
  swallowSecondClick();
  // A single click passes, and uses up the listener as well.
  fireEvent.click(document.body, { detail: 1 });
  expect(heard).toHaveBeenCalledTimes(2);
});
