/*
 * Checks when SettingsDraftInput reports a typed value and when it accepts one from outside. A
 * helper renders the field with a spy as `onCommit`, and each test types, sends keys or blurs,
 * then compares the shown text with what was told.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "../register-themes";
import { parseClampedFontSize } from "../settings/setting-values";
import { SettingsDraftInput } from "./settings-draft-input";

/**
 * These bounds give the results in the table: 99 ends at 21, and 5 at 10.
 */
const parse = (text: string) => parseClampedFontSize(text, { min: 10, max: 21 })?.toString() ?? null;

function renderField(value: string) {
  const onCommit = vi.fn<(value: string) => void>();
  const field = (now: string) => (
    <SettingsDraftInput isNumber label="Size" value={now} parse={parse} onCommit={onCommit} />
  );
  const { rerender } = render(field(value));
  return {
    input: screen.getByRole<HTMLInputElement>("textbox", { name: "Size" }),
    // Renders into the same mounted field, so a draft in it survives the new value.
    setValue: (now: string) => rerender(field(now)),
    onCommit,
  };
}

test.each([
  ["1a6", "16", ["16"]],
  ["99", "21", ["21"]],
  ["5", "10", ["10"]],
  ["", "14", []],
  ["14", "14", []],
])("%j becomes %s, and is told once although Enter and leaving come together", (text, shown, told) => {
  const { input, onCommit } = renderField("14");
  fireEvent.change(input, { target: { value: text } });
  expect(onCommit).not.toHaveBeenCalled();
  fireEvent.keyDown(input, { key: "Enter" });
  fireEvent.blur(input);
  expect(input.value).toBe(shown);
  // Flattened, a second report would show up as ["16", "16"] and fail.
  expect(onCommit.mock.calls.flat()).toEqual(told);
});

test("a value from elsewhere takes the place of what is there", () => {
  const { input, setValue, onCommit } = renderField("14");
  setValue("18");
  fireEvent.blur(input);
  expect(input.value).toBe("18");
  expect(onCommit).not.toHaveBeenCalled();
});

test("but not of what is being typed", () => {
  const { input, setValue, onCommit } = renderField("14");
  fireEvent.change(input, { target: { value: "16" } });
  setValue("18");
  // The typed 16 outlasts the 18 that came in, and is what leaving the field commits.
  expect(input.value).toBe("16");
  fireEvent.blur(input);
  expect(onCommit.mock.calls).toEqual([["16"]]);
});
