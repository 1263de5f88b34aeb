/*
 * Checks both steps of highlighting: finding the ranges of a query in a text, and cutting a text
 * at ranges. Ranges are written as start+length, marked pieces stand in brackets.
 */
import { expect, test } from "vitest";
import { findHighlightRanges, toHighlightSegments } from "./highlight-ranges";

test.each([
  ["", "anything", ""],
  ["  ", "anything", ""],
  ["fix parser", "Fix the parser", "0+3 8+6"],
  ["log", "log files log", "0+3"],
  ["ab abc", "abcd", "0+3"],
  ["ab cd", "abcd", "0+4"],
  ["fp", "fix flip", "4+1 7+1"],
  ["tset", "test suite", "0+4"],
  ["tst", "test", "0+1 2+2"],
  ["parser nothing", "parser", "0+6"],
])("%j marks in %j: %s", (query, text, expected) => {
  const ranges = findHighlightRanges(query, text);
  expect(ranges.map(({ start, length }) => `${start}+${length}`).join(" ")).toBe(expected);
});

// In the last case the cut has reached 2 when the range from 0 comes. It therefore begins at 2 and
// ends at the text's end, 3, so "c" is marked and "a" stays plain.
test.each([
  ["beyond the end", [{ start: 5, length: 2 }], "abc"],
  ["past the end", [{ start: 1, length: 10 }], "a[bc]"],
  [
    "overlapping and out of order",
    [
      { start: 1, length: 1 },
      { start: 0, length: 3 },
    ],
    "a[b][c]",
  ],
])("a range %s leaves every letter in its place", (_, ranges, expected) => {
  const pieces = toHighlightSegments("abc", ranges);
  expect(pieces.map(({ text, marked }) => (marked ? `[${text}]` : text)).join("")).toBe(expected);
});
