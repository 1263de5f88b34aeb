/*
 * Draws a leaf whose last words come from a tail, and counts with a Profiler how often React
 * commits it. The text goes from settled to shown by the tail alone, then to refused and drawn
 * anew.
 */
import { act, render } from "@testing-library/react";
import { Profiler } from "react";
import { expect, test, vi } from "vitest";
import { TextTail, TextTailContext } from "./text-tail";
import { TextTailView } from "./text-tail-view";

test("the last words grow without React, and what is selected of them stays selected", () => {
  const tail = new TextTail();
  const onDraw = vi.fn<() => void>();
  const drawLeaf = (content: string) => (
    <TextTailContext value={tail}>
      <Profiler id="leaf" onRender={onDraw}>
        {content}
        <TextTailView content={content} />
      </Profiler>
    </TextTailContext>
  );
  const { container, rerender } = render(drawLeaf("One"));
  tail.settle("One");
  act(() => void tail.show("One, two"));
  const first = container.firstChild!;
  const selection = getSelection()!;
  // Selected backwards: the anchor stands at the end of ", two", and the focus after the "O".
  selection.setBaseAndExtent(container.lastChild!.firstChild!, 5, first, 1);
  onDraw.mockClear();
  act(() => void tail.show("One, two, three"));
  expect(onDraw).not.toHaveBeenCalled();
  expect([container.textContent, selection.toString(), selection.focusNode]).toEqual([
    "One, two, three",
    "ne, two",
    first,
  ]);

  // What can't be a tail draws the leaf anew, and the words are then in there.
  act(() => {
    // The "*" makes the tail empty itself, but inside `act` that state waits and is drawn together
    // with the new leaf, so no words vanish in between.
    expect(tail.show("One, two, three*")).toBe(false);
    expect(container.textContent).toBe("One, two, three");
    rerender(drawLeaf("One, two, three*"));
  });
  expect(container.textContent).toBe("One, two, three*");
});
