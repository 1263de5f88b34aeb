import { expect, test } from "vitest";
import { insertTranscript } from "./insert-transcript";

test.for([
  ["|", "two|"],
  ["one|", "one two|"],
  ["one |three", "one two| three"],
  ["one\n|[old]\nthree", "one\ntwo|\nthree"],
  ["one|, three", "one two|, three"],
  ["one (|", "one (two|"],
  ["一|三", "一two|三"],
])("what is said in %j stands there as a word: %j", ([before, after]) => {
  const selected = /\[(.*)\]/.exec(before!)?.[1] ?? "";
  const start = before!.indexOf("|");
  const text = before!.replace(/[|[\]]/g, "");
  const result = insertTranscript({ text, selection: { start, end: start + selected.length } }, "two");
  expect(result.text.slice(0, result.selection.start) + "|" + result.text.slice(result.selection.end)).toBe(after);
});
