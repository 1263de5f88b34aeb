/*
 * Selects backwards from the tail's last letter into the leaf, lets the tail grow, and expects the
 * same letters to be selected.
 */
import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { TextTail, TextTailContext, TextTailView } from "./text-tail";

test("what is selected of the last words stays selected when the next one comes", () => {
  const tail = new TextTail();
  const { container } = render(
    <TextTailContext value={tail}>
      One
      <TextTailView content="One" />
    </TextTailContext>,
  );
  tail.settle("One");
  act(() => void tail.show("One, two"));
  const [first, last] = container.childNodes;
  const selection = getSelection()!;
  // Offset 5 is the end of ", two".
  selection.setBaseAndExtent(last, 5, first, 1);
  // As browsers do with the end of a selection whose text is written anew.
  vi.spyOn(CharacterData.prototype, "nodeValue", "set").mockImplementationOnce(function (this: CharacterData, text) {
    this.data = text!;
    selection.setBaseAndExtent(this, 0, first, 1);
  });
  // Should the text be written through `nodeValue`, the anchor jumps to 0. Left there, only "ne"
  // would be selected.
  act(() => void tail.show("One, two, three"));
  expect([container.textContent, selection.toString(), selection.focusNode]).toEqual([
    "One, two, three",
    "ne, two",
    first,
  ]);
});
