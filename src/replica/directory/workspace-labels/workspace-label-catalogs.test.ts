/*
 * Checks the pure functions over host states: merging the labels of online hosts, finding labels
 * by name, and judging whether a missing label is gone. The cases share three hosts, two of which
 * spell one label differently.
 */
import { expect, test } from "vitest";
import type { WorkspaceLabelColor } from "@/protocol/workspace-labels";
import {
  hasAuthoritativeWorkspaceLabelCatalog,
  projectWorkspaceLabels,
  selectWorkspaceLabelDefinitions,
  type WorkspaceLabelHostState,
} from "./workspace-label-catalogs";

const host = (serverId: string, status: WorkspaceLabelHostState["status"], labels: Record<string, string>) => ({
  serverId,
  status,
  error: null,
  labels: Object.entries(labels).map(([name, color]) => ({ name, color: color as WorkspaceLabelColor })),
});
const a = host("a", "online", { Idea: "sky", Bug: "red" });
const b = host("b", "online", { bug: "pink", Chore: "teal" });
const gone = host("gone", "offline", { Old: "blue" });
/**
 * The offline host comes first, so only its status keeps `Old` out of the merged list.
 */
const hosts = new Map([gone, a, b].map((each) => [each.serverId, each]));

const colors = (target?: string) =>
  projectWorkspaceLabels(hosts, target).labels.map(({ name, color }) => `${name} ${color}`);
const select = (serverId: string, names?: string[]) =>
  selectWorkspaceLabelDefinitions({ hostsById: hosts, serverId, names });

test("one list holds the labels of all hosts online, with the target's own where they differ", () => {
  expect(colors()).toEqual(["Bug red", "Chore teal", "Idea sky"]);
  expect(colors("b")).toEqual(["bug pink", "Chore teal", "Idea sky"]);
});

test("a workspace's labels are found however their names are written", () => {
  // `Chore` belongs to host b alone, so asking host a for it yields nothing.
  expect(select("a", ["BUG", "Chore", " idea"]).map(({ name }) => name)).toEqual(["Bug", "Idea"]);
  expect(select("gone", ["Old"])).toHaveLength(1);
  // No names and an empty list give the very same array, so a screen that compares by identity
  // sees no change.
  expect(select("a", [])).toBe(select("b"));
});

test.each([
  ["no host online", [gone], false],
  ["a host that could not tell", [a, { ...b, error: "busy" }], false],
  ["every host online has told", [gone, a], true],
])("whether a missing label is gone: %s", (_, states, expected) => {
  expect(hasAuthoritativeWorkspaceLabelCatalog(states)).toBe(expected);
});
