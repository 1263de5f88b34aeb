/*
 * Types by setting the field's whole text, as a phone's keyboard does, and checks which text and
 * keys are reported. Faked timers let the test decide when the field comes to rest.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { TerminalInput } from "./terminal-input.native";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Covers the animation frame and the 100 ms that follow it.
 */
const rest = () => act(() => void vi.advanceTimersByTime(500));

test("every key counts once, also when it comes before the field was emptied", () => {
  const heard: string[] = [];
  // Text and keys go to one list, so that their order is checked too.
  const press = (key: string) => void heard.push(key);
  render(<TerminalInput isKeyboardVisible onFocus={() => {}} onInput={press} onTerminalKey={press} />);
  const input = screen.getByRole("textbox");
  const type = (...values: string[]) => values.forEach((value) => fireEvent.change(input, { target: { value } }));
  const take = () => heard.splice(0);

  type(" l", " ls", " l", " ly");
  expect(take()).toEqual(["l", "s", "Backspace", "y"]);
  rest();
  type(" ly");
  expect(take()).toEqual(["ly"]);
  rest();
  // The first value empties a resting field, a Backspace; the second is then a typed blank, and
  // the third adds only its "a".
  type("", " ", " a");
  expect(take()).toEqual(["Backspace", " ", "a"]);
  rest();
  // The key is reported by name here, so the tab character that follows in the field must not
  // count again.
  fireEvent.keyDown(input, { key: "Tab" });
  type(" \t");
  expect(take()).toEqual(["Tab"]);
});
