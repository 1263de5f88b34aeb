/*
 * Plays Escape through the page's key listeners while a drag is on and after it has ended. The
 * window listener stands for the app's shortcuts, and the document listener for the drag.
 */
import { fireEvent } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { dispatchTopWebOverlayKeyDown } from "../overlays/overlay-stack";
import { keepEventsOfDrag } from "./drag-listeners";

test("during a drag Escape reaches the drag alone, wherever the focus is", () => {
  const runShortcut = vi.fn<() => void>();
  const cancelDrag = vi.fn<() => void>();
  const listen = (event: KeyboardEvent) => {
    if (!dispatchTopWebOverlayKeyDown(event)) runShortcut();
  };
  // Listening in the capture phase puts this before anything on the document or the focused
  // element, so an overlay can still stop the key there.
  window.addEventListener("keydown", listen, true);
  document.addEventListener("keydown", cancelDrag);
  const list = document.body.appendChild(document.createElement("div"));
  const field = document.body.appendChild(document.createElement("textarea"));
  const end = keepEventsOfDrag(list);
  for (const target of [list, field]) fireEvent.keyDown(target, { key: "Escape", code: "Escape" });
  // Each of the two keys reaches the drag once, as the copy sent to the document. The copy passes
  // the window listener too, and must not run the shortcut either.
  expect([cancelDrag.mock.calls.length, runShortcut.mock.calls.length]).toEqual([2, 0]);
  end();
  fireEvent.keyDown(field, { key: "Escape", code: "Escape" });
  expect(runShortcut).toHaveBeenCalledOnce();
  window.removeEventListener("keydown", listen, true);
  document.removeEventListener("keydown", cancelDrag);
});
