/*
 * Checks the finished English sentence for runs with none, one, two and three kinds of work.
 */
import { expect, test } from "vitest";
import { i18n } from "@/i18n/i18n";
import { formatOverviewSummary } from "./overview-summary";
import type { OverviewSummary } from "./tool-call-groups";

const nothing = {
  editedFileCount: 0,
  commandCount: 0,
  readFileCount: 0,
  searchCount: 0,
  otherToolCount: 0,
  ruvakCallCount: 0,
};

// The third case gives the files before the commands and still expects the commands first: the
// formatter sets the order.
test.each<[counts: Partial<OverviewSummary>, text: string]>([
  [{}, ""],
  [{ commandCount: 1 }, "Ran 1 command"],
  [{ readFileCount: 2, commandCount: 3 }, "Ran 3 commands and read 2 files"],
  [{ searchCount: 1, editedFileCount: 2, otherToolCount: 1 }, "Edited 2 files, searched 1 time, and used 1 tool"],
])("%j reads as %j", (counts, text) => {
  expect(formatOverviewSummary({ ...nothing, ...counts }, i18n.t)).toBe(text);
});
