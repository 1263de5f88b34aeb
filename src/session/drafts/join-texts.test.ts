/*
 * Joins two edits of one text and compares the result letter by letter.
 */
import { expect, test } from "vitest";
import { joinTexts } from "./join-texts";

// The faces in the last row share their first UTF-16 half, so comparing by code units would tear
// them apart.
test.each([
  ["at both ends", "tidy up", "Please tidy up", "tidy up the store", "Please tidy up the store"],
  ["at the same place, letter by letter", "go", "go on", "go far", "go on far"],
  ["two beginnings", "", "one", "two", "one\ntwo"],
  ["over each other", "a red car", "a blue car", "a green car", "a bluegreen car"],
  ["one sent or emptied, the other typed on", "hello", "", "hello you", " you"],
  ["signs of two halves", "😀", "😀😁", "😂", "😂😁"],
])("%s", (_, before, first, second, joined) => {
  expect(joinTexts(before, first, second)).toBe(joined);
  // A side equal to `before` adds nothing.
  expect([joinTexts(before, first, before), joinTexts(before, before, second)]).toEqual([first, second]);
});
