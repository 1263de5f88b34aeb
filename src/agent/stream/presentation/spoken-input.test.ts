/*
 * Checks that a preview loses its opening tag and whatever closing part it has, even one cut
 * short, while a tag in mid-sentence stays.
 */
import { expect, test } from "vitest";
import { stripSpokenPreview } from "./spoken-input";

test.each([
  ["<spoken-input>to the harbour</spoken-input> <instruction>This message…", "to the harbour"],
  ["<spoken-input>\nto the har", "to the har"],
  ["<spoken-input>to the harbour</spo", "to the harbour"],
  ["What is <spoken-input>?", "What is <spoken-input>?"],
])("of a message that begins with %s, only the words are shown", (preview, shown) => {
  expect(stripSpokenPreview(preview)).toBe(shown);
});
