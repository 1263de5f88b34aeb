/*
 * Checks that a replaced text reaches the field and the handle alike, and that the field then lets
 * go of it, so that typing is not overwritten.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { createRef } from "react";
import { expect, test, vi } from "vitest";
import "../register-themes";
import { EditingTextInput } from "./editing-text-input";
import type { EditingTextInputHandle } from "./editing-text-input-props";

test("the handle replaces what was typed, with the same text twice too, and typing goes on from there", () => {
  // A browser's input minds being given a value for a moment, a phone's does not.
  vi.spyOn(console, "error").mockReturnValue();
  const handle = createRef<EditingTextInputHandle>();
  render(<EditingTextInput ref={handle} initialValue="draft" />);
  const input = screen.getByRole<HTMLInputElement>("textbox");
  const type = (value: string) => fireEvent.change(input, { target: { value } });

  type("draft one");
  expect(handle.current?.getText()).toBe("draft one");
  // The second round pushes the same empty text again. It must still clear "next", although the
  // text given last was empty too, and "next" stays only if the pushed value is dropped after its
  // one drawing.
  for (const _ of [1, 2]) {
    act(() => handle.current?.reset());
    expect([input.value, handle.current?.getText()]).toEqual(["", ""]);
    type("next");
    expect([input.value, handle.current?.getText()]).toEqual(["next", "next"]);
  }
});
