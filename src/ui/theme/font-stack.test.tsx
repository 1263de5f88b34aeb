/*
 * Gives toFontStack what a person might type and checks the whole list that comes out, in which
 * the fallback stands last and only once.
 */
import { expect, test } from "vitest";
import { toFontStack } from "./font-stack";

test.each([
  ["", "monospace"],
  [" Fira Code ", "Fira Code, monospace"],
  ['"JetBrains Mono', "JetBrains Mono, monospace"],
  ["'Fira Code', monospace", "Fira Code, monospace"],
  ["M PLUS 1 Code,, ui-monospace", '"M PLUS 1 Code", ui-monospace, monospace'],
  ["Fira (Code /* \\", '"Fira (Code /*", monospace'],
])("%j can stand in a style sheet", (typed, stack) => {
  expect(toFontStack(typed, "monospace")).toBe(stack);
});
