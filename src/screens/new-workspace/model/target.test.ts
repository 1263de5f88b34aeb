/*
 * Checks on which host and project a new workspace begins, and when that choice may change by
 * itself. `choose` builds the input of the host functions from a record of statuses, while
 * `projectOn` and `inputs` do so for the projects. Two tests replay a sequence in which each
 * result is fed into the next step, so the order of their steps is part of what they check.
 */
import { expect, test } from "vitest";
import type { HostConnectionStatus } from "@/host-runtime/connection/host-runtime-snapshot";
import { resolveInitialWorkspaceProject } from "@/host-runtime/across-hosts/host-projects";
import type { WorkspaceStructureProject } from "@/replica/workspace/workspace-structure";
import {
  createProjectSelection,
  reconcileProjectSelection,
  resolveProjectSelection,
  type ProjectSelectionInputs,
} from "./project-selection";
import { resolveNewWorkspaceAutomaticServerId, resolveNewWorkspaceInitialServerId } from "./resolve-server";

/**
 * The id and `viewKey` contain the host, so "app" on `a` and on `b` are different projects. A
 * shared `projectKey` is what can link them.
 */
function projectOn(serverId: string, name: string, projectKey: string | null = null) {
  const place = {
    serverId,
    projectId: `${name}-${serverId}`,
    iconWorkingDir: `/${name}`,
    worktreeSupport: "supported",
  };
  return { viewKey: `${serverId}/${name}`, projectKey, projectName: name, iconWorkingDir: `/${name}`, hosts: [place] };
}
/**
 * The cast lets these few fields stand for whole projects.
 */
const asProjects = (...projects: ReturnType<typeof projectOn>[]) => projects as unknown as WorkspaceStructureProject[];

/**
 * The key order of `statuses` is the order of the saved hosts. Unless `owners` says otherwise,
 * each host has its own "app", and the empty multiplicity map means that none allows all projects.
 */
const choose = (
  statuses: Record<string, HostConnectionStatus>,
  { owners = Object.keys(statuses), route = "", last }: { owners?: string[]; route?: string; last?: string } = {},
) => ({
  allServerIds: Object.keys(statuses),
  routeServerId: route,
  projects: asProjects(...owners.map((serverId) => projectOn(serverId, "app"))),
  lastActiveProject: last === undefined ? null : asProjects(projectOn(last, "app"))[0]!,
  hostConnectionStatusByServerId: new Map(Object.entries(statuses)),
  workspaceMultiplicityByServerId: new Map<string, boolean>(),
});

// The address wins with " b " although that host is offline, and its spaces are trimmed. With both
// hosts connecting, `b` wins while it alone has a project; with no projects at all the first saved
// host, `a`, is taken.
test.each([
  ["the address asks for it", choose({ a: "online", b: "offline" }, { route: " b " }), "b"],
  ["it was last worked on", choose({ a: "online", b: "online" }, { last: "b" }), "b"],
  ["it is online and has a project", choose({ a: "online", b: "online" }, { owners: ["b"] }), "b"],
  ["it is online", choose({ a: "offline", b: "online" }, { owners: ["a"] }), "b"],
  ["only it may still be reached", choose({ a: "offline", b: "connecting" }), "b"],
  ["it is the first", choose({ a: "connecting", b: "connecting" }, { owners: ["b"] }), "b"],
  ["nothing else is known", choose({ a: "connecting", b: "connecting" }, { owners: [] }), "a"],
  ["there is no host", choose({}), ""],
])("begins on the host when %s", (_why, choice, serverId) => {
  expect(resolveNewWorkspaceInitialServerId(choice)).toBe(serverId);
});

test("moves on by itself only to a host that serves better", () => {
  // `current` is overwritten at each step, so every choice starts from the host that the one
  // before ended on.
  const follow = (current: string, ...choices: ReturnType<typeof choose>[]) =>
    choices.map((choice) => {
      const nextServerId = resolveNewWorkspaceInitialServerId(choice);
      current = resolveNewWorkspaceAutomaticServerId({ ...choice, currentServerId: current, nextServerId });
      return current;
    });
  // While both hosts connect, the last used `a` is proposed and kept. Once `b` alone is online, it
  // is taken. When `a` comes online too, it wins back the choice, being the last active host.
  const last = { last: "a" };
  expect(
    follow(
      "a",
      choose({ a: "connecting", b: "connecting" }, last),
      choose({ a: "connecting", b: "online" }, last),
      choose({ a: "online", b: "online" }, last),
    ),
  ).toEqual(["a", "b", "a"]);
  // The proposal is `a`, the first online host with a project, but `b` is online and has one as
  // well, so there is no reason to move.
  expect(follow("b", choose({ a: "online", b: "online" }))).toEqual(["b"]);
});

const inputs = (serverId: string, projects: WorkspaceStructureProject[]): ProjectSelectionInputs => ({
  contextKey: serverId,
  manualContextKey: "",
  selectedServerId: serverId,
  initialProject: projects[0] ?? null,
  initialProjectSource: "fallback",
  projects,
  routeProject: null,
  lastActiveProject: null,
  // No project is kept once it is missing from the list.
  shouldPreserveMissingProject: () => false,
});

test("a picked project stays picked from host to host, and comes back with its own", () => {
  const [here, there, other] = asProjects(
    projectOn("a", "app", "key"),
    projectOn("b", "app", "key"),
    projectOn("c", "else"),
  );
  // `originProject` remembers where the pick was made, while `project` may become another host's
  // counterpart.
  let selection = { contextKey: "", project: here!, originProject: here!, source: "manual" as const };
  const shownOn = (serverId: string, project: WorkspaceStructureProject) => {
    const now = inputs(serverId, [project]);
    const next = reconcileProjectSelection(selection, now);
    // Only a manual result is carried on. What another host falls back to is shown there but does
    // not overwrite the pick.
    if (next.source === "manual") selection = next as typeof selection;
    return resolveProjectSelection(next, now);
  };
  // The common key finds the counterpart on `b`, and the way back to `a` gives the original object
  // again.
  expect(shownOn("b", there!)).toBe(there);
  expect(shownOn("a", here!)).toBe(here);
  // Nothing on `c` shares the key, so its own project is shown.
  expect(shownOn("c", other!)).toBe(other);

  // What the screen has chosen by itself gives way once the address's own project is known.
  const guess = createProjectSelection(inputs("a", [here!]));
  // The initial project now differs from the guess, but its source is still "fallback".
  const known = { ...inputs("a", [here!, other!]), initialProject: other! };
  // `toBe` demands the very same object: a new fallback does not disturb an earlier one. Only the
  // source "route" does.
  expect(reconcileProjectSelection(guess, known)).toBe(guess);
  expect(reconcileProjectSelection(guess, { ...known, initialProjectSource: "route" }).project).toBe(other);
});

test("the project that the address names is offered on its own host alone", () => {
  const [asked, other] = asProjects(projectOn("a", "app"), projectOn("b", "else"));
  const offer = (serverId: string, projects: WorkspaceStructureProject[]) =>
    resolveInitialWorkspaceProject({
      routeProject: asked,
      lastActiveProject: null,
      projects,
      serverId,
      allowAllProjects: true,
    });
  // On `a` the asked project is offered although the list is empty. On `b` it is passed over for
  // the first listed project, or for null when there is none.
  expect([offer("a", []), offer("b", [other!]), offer("b", [])]).toEqual([asked, other, null]);
});
