import { expect, test } from "vitest";
import type { CheckoutDiffFile } from "./checkout-records.ts";
import { joinFileChanges } from "./join-file-changes.ts";

const file = (path: string, changes: Partial<CheckoutDiffFile>): CheckoutDiffFile => ({
  path,
  isNew: false,
  isDeleted: false,
  additions: 0,
  deletions: 0,
  hunks: [],
  status: "ok",
  ...changes,
});
const hunk = { oldStart: 0, oldCount: 0, newStart: 1, newCount: 1, lines: [] };

test("a file that has become a link is one changed file, with all that can be shown of it", () => {
  const before = file("a", { isDeleted: true, status: "binary" });
  const after = file("a", { isNew: true, additions: 1, hunks: [hunk] });
  const other = file("b", { isNew: true });
  expect(joinFileChanges([before, after, other])).toEqual([file("a", { additions: 1, hunks: [hunk] }), other]);
  const once = [after, other];
  expect(joinFileChanges(once)).toBe(once);
});
