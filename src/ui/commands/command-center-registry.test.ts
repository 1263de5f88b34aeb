/*
 * Drives a registry through its public functions and checks the order of entries, the refusal of
 * duplicates and the calls to listeners. Each test gets its own registry with one mock listener
 * and reads the ids back from the snapshot.
 */
import { expect, test, vi } from "vitest";
import { createCommandCenterRegistry, type CommandCenterContribution } from "./command-center-registry";

function entry(id: string, place: Partial<CommandCenterContribution> = {}): CommandCenterContribution {
  return {
    id,
    group: "b",
    groupRank: 0,
    rank: 0,
    keywords: [],
    visibility: "always",
    run: () => {},
    presentation: { kind: "action", title: id },
    ...place,
  };
}

function setUp() {
  const registry = createCommandCenterRegistry();
  const listener = vi.fn<() => void>();
  registry.subscribe(listener);
  const ids = () => registry.getSnapshot().contributions.map(({ id }) => id);
  return { ...registry, listener, ids };
}

test("one list of all sources, by group and rank", () => {
  const { replace, ids } = setUp();
  replace({ owner: { sourceId: "x" }, contributions: [entry("2", { rank: 1 }), entry("z"), entry("a")] });
  const early = [entry("late", { group: "a", rank: 9 }), entry("first", { groupRank: -1, rank: 9 }), entry("a")];
  replace({ owner: { sourceId: "w" }, contributions: early });
  // The group's rank decides before all else, so "first" with -1 leads despite its rank of 9. Then
  // group "a" goes before "b", then the rank counts, and last the prefixed id: w:a before x:a.
  expect(ids()).toEqual(["w:first", "w:late", "w:a", "x:a", "x:z", "x:2"]);
});

test("an id that is there twice is refused, and everything stays as it was", () => {
  const { replace, remove, listener, ids } = setUp();
  const owner = { sourceId: "x" };
  replace({ owner, contributions: [entry("y:a")] });
  expect(() => replace({ owner, contributions: [entry("a"), entry("a")] })).toThrow(/id: x:a$/);
  // Source "x:y" with id "a" and source "x" with id "y:a" both give x:y:a, so the clash shows
  // between sources too.
  const other = { sourceId: "x:y" };
  expect(() => replace({ owner: other, contributions: [entry("a")] })).toThrow(/id: x:y:a$/);
  // The refused list was never stored, so this finds no owner and tells nobody.
  remove(other);
  expect(ids()).toEqual(["x:y:a"]);
  expect(listener).toHaveBeenCalledTimes(1);
});

test("tells of every change, and of nothing else", () => {
  const { replace, remove, getSnapshot, listener, ids } = setUp();
  const empty = getSnapshot();
  const before = { sourceId: "x" };
  const after = { sourceId: "x" };
  const a = entry("a");
  replace({ owner: before, contributions: [] });
  expect(listener).toHaveBeenCalledTimes(0);
  replace({ owner: before, contributions: [a] });
  replace({ owner: before, contributions: [a] });
  expect(listener).toHaveBeenCalledTimes(1);
  // An equal source id but another owner object: it is published again, though the list reads the
  // same.
  replace({ owner: after, contributions: [a] });
  remove(before); // Too late: its successor is there.
  expect(ids()).toEqual(["x:a"]);
  expect(listener).toHaveBeenCalledTimes(2);
  remove(after);
  remove(after);
  expect(listener).toHaveBeenCalledTimes(3);
  expect(getSnapshot()).toBe(empty);
});
