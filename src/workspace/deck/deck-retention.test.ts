/*
 * Checks how long, and how many, left workspaces are retained, by passing each resulting list into
 * the next call with a hand-set time.
 */
import { expect, test } from "vitest";
import {
  getNextWorkspaceDeckExpirationDelay,
  reconcileRetainedWorkspaceSelections,
  type RetainedWorkspaceEntry,
} from "./deck-retention";

const place = (workspaceId: string) => ({ serverId: "h", workspaceId });
const show = (currentEntries: readonly RetainedWorkspaceEntry[], workspaceId: string | null, now: number, max = 10) =>
  reconcileRetainedWorkspaceSelections({
    currentEntries,
    activeSelection: workspaceId === null ? null : place(workspaceId),
    now,
    maxMountedWorkspaces: max,
  });
const describe = (entries: readonly RetainedWorkspaceEntry[]) =>
  entries.map(({ selection, inactiveSince }) => [selection.workspaceId, inactiveSince]);

test("workspaces stay for ten minutes after they were left, and the list while nothing changes", () => {
  const two = show(show([], "a", 0), "b", 1000);
  expect(describe(two)).toEqual([
    ["b", null],
    ["a", 1000],
  ]);
  // The same array has to come back, not an equal one, so that an unchanged list can be told by
  // identity.
  expect(show(two, "b", 5000)).toBe(two);
  // Left at 1000, "a" expires at 601000, so 1 ms remains at 600999.
  expect(getNextWorkspaceDeckExpirationDelay({ entries: two, activeSelection: place("b"), now: 600_999 })).toBe(1);
  expect(describe(show(two, "b", 601_000))).toEqual([["b", null]]);
  expect(describe(show(two, "a", 2000))).toEqual([
    ["a", null],
    ["b", 2000],
  ]);
});

test("the longest left goes first when there are too many, never the one on screen", () => {
  const three = show(show(show([], "a", 0), "b", 1), "c", 2);
  expect(describe(show(three, "d", 3, 3)).map(([id]) => id)).toEqual(["d", "c", "b"]);
  // The limit counts the active workspace too, yet even a limit of 0 keeps it.
  expect(describe(show(three, "d", 3, 0)).map(([id]) => id)).toEqual(["d"]);
});
