/*
 * Checks when a wheel event over a tool call's details is kept from the conversation around them:
 * when the code under the pointer can still scroll that way.
 */
import { expect, test } from "vitest";
import { shouldStopDetailWheelPropagation } from "./detail-wheel.web";

/** Details that hold code 100 high and wide, of which 40 show, in a conversation that scrolls too. */
function createCode(scrollTop: number, scrollLeft: number) {
  const conversation = document.createElement("div");
  conversation.innerHTML = `<div><pre style="overflow-x: auto; overflow-y: auto"><b>text</b></pre></div>`;
  conversation.style.overflowY = "auto";
  document.body.append(conversation);
  const sizes = { scrollHeight: 100, scrollWidth: 100, clientHeight: 40, clientWidth: 40 };
  // Sizes and offsets are defined on the elements themselves, so the result doesn't hang on any
  // real layout.
  for (const element of [conversation, conversation.querySelector("pre")!])
    for (const [name, value] of Object.entries({ ...sizes, scrollTop, scrollLeft }))
      Object.defineProperty(element, name, { value });
  return { details: conversation.firstElementChild!, text: conversation.querySelector("b")! };
}

// The furthest offset is 100 - 40 = 60: at 0 there is room ahead, at 60 only back. With Shift, a
// `deltaY` of 5 counts as sideways, so it stays inside at [60, 0]. One direction with room is
// enough.
test.each<[wheel: Partial<WheelEvent>, at: [top: number, left: number], stops: boolean]>([
  [{ deltaY: 5 }, [0, 0], true],
  [{ deltaY: 5 }, [60, 0], false],
  [{ deltaY: -5 }, [60, 0], true],
  [{ deltaY: -5 }, [0, 0], false],
  [{ deltaY: 0.4 }, [0, 0], false],
  [{ deltaY: 5, shiftKey: true }, [60, 0], true],
  [{ deltaX: 5 }, [0, 60], false],
  [{ deltaX: 5, deltaY: 5 }, [60, 0], true],
])("the wheel %j over code scrolled to %j stays inside: %s", (wheel, [top, left], stops) => {
  const { details, text } = createCode(top, left);
  const event = { target: text, deltaX: 0, deltaY: 0, shiftKey: false, ...wheel };
  expect(shouldStopDetailWheelPropagation(event, details)).toBe(stops);
});
