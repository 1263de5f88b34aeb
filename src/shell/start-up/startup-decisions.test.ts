/*
 * Checks the start-up decisions as plain functions, without rendering anything. Each table starts
 * from one base state and changes a few fields per row, so a row shows just what tips the
 * decision. The blocker computed in the first table is passed on to the readiness and timer
 * checks, as these depend on it.
 */
import { expect, test } from "vitest";
import {
  resolveHostIndexRoute,
  resolveStartupBlocker,
  resolveStartupNavigationReady,
  resolveStartupRoute,
  shouldRunStartupGiveUpTimer,
  type StartupRouteInput,
} from "./startup-decisions";

/**
 * A desktop whose daemon is still starting and that has no online host; unchanged, it gives
 * "managed-daemon-starting".
 */
const desktop = {
  isDesktopRuntime: true,
  anyOnlineHostServerId: null,
  daemonStartIsRunning: true,
  daemonStartError: null,
};

// After the changed fields come the blocker, whether navigation is ready, and whether the give-up
// timer runs. An empty error text counts as no error. An online host lifts the blocker in spite of
// an error, and stops the timer too.
test.each([
  [{}, "managed-daemon-starting", false, false],
  [{ daemonStartError: "port in use" }, "managed-daemon-error", true, false],
  [{ daemonStartIsRunning: false, daemonStartError: "" }, "none", true, true],
  [{ daemonStartError: "port in use", anyOnlineHostServerId: "a" }, "none", true, false],
  [{ isDesktopRuntime: false }, "none", true, true],
])("with %j the start is held up by %s", (fields, kind, isReady, waitsToGiveUp) => {
  const input = { ...desktop, ...fields };
  const startupBlocker = resolveStartupBlocker(input);
  expect(startupBlocker.kind).toBe(kind);
  expect(resolveStartupNavigationReady({ startupBlocker })).toBe(isReady);
  const { anyOnlineHostServerId } = input;
  expect(shouldRunStartupGiveUpTimer({ startupBlocker, anyOnlineHostServerId, hasGivenUpWaitingForHost: false })).toBe(
    waitsToGiveUp,
  );
});

/**
 * Everything is settled here, so the remembered host "last" wins over "online". The id "online" is
 * deliberately absent from the hosts: the online host is taken without looking it up there.
 */
const index = {
  route: { kind: "index", pathname: "/" },
  startupBlocker: { kind: "none" },
  hostRegistryStatus: "ready",
  hosts: [{ serverId: "first" }, { serverId: "last" }],
  anyOnlineHostServerId: "online",
  workspaceSelection: { serverId: "last", workspaceId: "w" },
  workspaceSelectionStatus: "unknown",
  isWorkspaceSelectionLoaded: true,
  hasGivenUpWaitingForHost: true,
  isLookingForHosts: true,
} as const satisfies StartupRouteInput;
const error = { kind: "managed-daemon-error", message: "port in use" } as const;

// The rows go down the order of preference: remembered host, online host, first saved host, then
// welcome or splash. The blocker row uses "/new" to show that waiting is decided before the
// pathname is looked at; without the blocker the same path renders.
test.each<[Partial<typeof index> | object, string]>([
  [{}, "/h/last"],
  [{ route: { kind: "index", pathname: "" }, workspaceSelectionStatus: "missing" }, "/h/online"],
  [{ workspaceSelection: { serverId: "removed", workspaceId: "w" } }, "/h/online"],
  [{ workspaceSelection: null, anyOnlineHostServerId: null }, "/h/first"],
  [{ hosts: [], anyOnlineHostServerId: null }, "/welcome"],
  [{ hosts: [], anyOnlineHostServerId: null, hasGivenUpWaitingForHost: false }, "splash"],
  [{ hosts: [], anyOnlineHostServerId: null, hasGivenUpWaitingForHost: false, isLookingForHosts: false }, "/welcome"],
  [{ isWorkspaceSelectionLoaded: false }, "splash"],
  [{ hostRegistryStatus: "loading" }, "splash"],
  [{ startupBlocker: error, route: { kind: "index", pathname: "/new" } }, "splash"],
  [{ route: { kind: "index", pathname: "/new" } }, "render"],
])("the first address with %j leads to %s", (fields, expected) => {
  const resolution = resolveStartupRoute({ ...index, ...fields });
  // One string stands for either outcome: the address of a redirect, or else the kind.
  expect("href" in resolution ? resolution.href : resolution.kind).toBe(expected);
});

// The last two rows show that a host's address renders while start-up is still waiting, where the
// first address would show the splash.
test.each([
  ["first", {}, "render"],
  ["gone", {}, "/open-project"],
  ["found later", { hosts: [], isLookingForHosts: true }, "render"],
  [null, { hosts: [] }, "/welcome"],
  ["gone", { hostRegistryStatus: "loading" as const }, "render"],
  ["gone", { startupBlocker: error }, "render"],
])("an address of host %s with %j leads to %s", (serverId, fields, expected) => {
  // Only the shared fields are picked. Spreading the whole of index would bring in
  // anyOnlineHostServerId, and the input would be taken for an index route.
  const { startupBlocker, hostRegistryStatus, hosts } = index;
  const state = { startupBlocker, hostRegistryStatus, hosts, isLookingForHosts: false, ...fields };
  const resolution = resolveStartupRoute({ ...state, route: { kind: "host", serverId } });
  expect("href" in resolution ? resolution.href : resolution.kind).toBe(expected);
});

test("a host opens the workspace that was open last, if it is its own and still there", () => {
  const { workspaceSelection } = index;
  const route = (serverId: string, workspaceSelectionStatus: "missing" | "unknown") =>
    resolveHostIndexRoute({ serverId, workspaceSelection, workspaceSelectionStatus });
  // "unknown" still restores the selection; only "missing" discards it.
  expect(route("last", "unknown")).toBe("/h/last/workspace/w");
  expect(route("last", "missing")).toBe("/open-project");
  expect(route("first", "unknown")).toBe("/open-project");
});
