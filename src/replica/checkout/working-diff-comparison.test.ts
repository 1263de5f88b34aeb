/*
 * Follows choices through the shared store: made, kept while the checkout stays as it was, then
 * expired. The steps build on each other, so their order matters.
 */
import { expect, test } from "vitest";
import {
  expireWorkingDiffComparisons,
  resolveWorkingDiffComparison,
  selectWorkingDiffComparison,
  workingDiffComparisons,
} from "./working-diff-comparison";

const checkout = { serverId: "host", cwd: "/w" };
const resolve = (isDirty: boolean, place: object = {}) =>
  resolveWorkingDiffComparison(workingDiffComparisons.getState(), { ...checkout, isDirty, ...place });

test("a choice is gone for good once the checkout is no longer as it was", () => {
  expect([resolve(true), resolve(false)]).toEqual(["uncommitted", "base"]);
  selectWorkingDiffComparison({ ...checkout, isDirty: true }, "base");
  // A workspace has its own key, so this is a second choice beside the first.
  selectWorkingDiffComparison({ ...checkout, workspaceId: "a", isDirty: true }, "base");
  const held = workingDiffComparisons.getState();
  expireWorkingDiffComparisons({ ...checkout, isDirty: true });
  expireWorkingDiffComparisons({ ...checkout, cwd: "/", isDirty: false });
  // Neither call concerns a held choice, so the very same map must remain.
  expect(workingDiffComparisons.getState()).toBe(held);
  expect([resolve(true, { cwd: " /w// ", workspaceId: " " }), resolve(true, { workspaceId: "a" })]).toEqual([
    "base",
    "base",
  ]);

  // Expiry goes by host and directory, so it takes the workspace's choice along.
  expireWorkingDiffComparisons({ serverId: " host", cwd: "/w/", isDirty: false });
  // Dirty again, yet the default holds: the choices were removed, not just passed over.
  expect([resolve(true), resolve(true, { workspaceId: "a" })]).toEqual(["uncommitted", "uncommitted"]);
});
