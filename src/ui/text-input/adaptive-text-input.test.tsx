/*
 * Checks when the field's own text gives way: only a changed reset key replaces it, and selecting
 * on focus must not catch letters typed right afterwards.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import type { ReactElement } from "react";
import { expect, test } from "vitest";
import "../register-themes";
import { AdaptiveTextInput } from "./adaptive-text-input";

const field = (resetKey: string, initialValue?: string) => (
  <AdaptiveTextInput resetKey={resetKey} initialValue={initialValue} />
);

test("keeps what is typed until a new reset key puts the initial text back", () => {
  const { rerender } = render(field("a", "main"));
  const input = screen.getByRole<HTMLInputElement>("textbox");
  // Reads the element found at the start, so it also fails if a new key mounts another field
  // instead of changing the text in this one.
  const showsAfter = (element: ReactElement) => {
    rerender(element);
    return input.value;
  };
  // The key is still "a", so the new initial text is ignored, even though nothing has been typed
  // yet.
  expect(showsAfter(field("a", "develop"))).toBe("main");
  fireEvent.change(input, { target: { value: "typed" } });
  expect(showsAfter(field("a", "other"))).toBe("typed");
  expect(showsAfter(field("b", "develop"))).toBe("develop");
  fireEvent.change(input, { target: { value: "typed" } });
  expect(showsAfter(field("b", "develop"))).toBe("typed");
  // A new key without an initial text empties the field.
  expect(showsAfter(field("c"))).toBe("");
});

test("letters that are typed as soon as a field has the focus stay", async () => {
  render(<AdaptiveTextInput resetKey="a" initialValue="main" autoFocus selectTextOnFocus />);
  const input = screen.getByRole<HTMLInputElement>("textbox");
  const selected = () => input.value.slice(input.selectionStart!, input.selectionEnd!);
  expect([document.activeElement, selected()]).toEqual([input, "main"]);
  fireEvent.change(input, { target: { value: "s" } });
  // Lets the second selecting, which waits on a timer, have its turn. It must skip a field whose
  // text has changed since: with "s" selected, the next letter would replace it.
  await new Promise((resolve) => void setTimeout(resolve, 10));
  expect(selected()).toBe("");
});
