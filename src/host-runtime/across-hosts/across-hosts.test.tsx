/*
 * Checks, with two hosts in one runtime store, that the hooks for agents and projects merge what
 * each host tells, and that they return the very same array when a change doesn't touch what they
 * show. The steps build on each other: hosts, agents, projects and at last removal.
 */
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { sessionStore } from "@/session/session-store";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createHostStoreOptions } from "../../../tests/fakes/host-store-options";
import { createProject } from "../../../tests/fakes/workspace-descriptors";
import { createHostConnection } from "../hosts/host-connection";
import { getHostRuntimeStore } from "../store/get-host-runtime-store";
import { useAggregatedAgents } from "./use-aggregated-agents";
import { useProjects } from "./use-projects";

vi.mock("expo-constants", () => ({ default: {} }));

const store = getHostRuntimeStore(createHostStoreOptions());
const { setAgents, changeAgentTimeline, setProjects } = sessionStore.getState();

/**
 * Hands over a new map of the host's agents, so a call without agents leaves it none.
 */
function tellAgents(serverId: string, ...agents: Partial<ReturnType<typeof createAgentSnapshot>>[]): void {
  const snapshots = agents.map((agent) => normalizeAgentSnapshot(createAgentSnapshot(agent), serverId));
  act(() => setAgents(serverId, new Map(snapshots.map((agent) => [agent.id, agent]))));
}

test("the agents and projects of all hosts are in one list, which stays the same while nothing in it changes", async () => {
  // Both hosts get the same label, so the lists have to add the server id to tell them apart.
  for (const serverId of ["one", "two"]) {
    const connection = createHostConnection({ type: "directTcp", endpoint: `${serverId}:1` });
    await store.upsertHostConnection({ serverId, connection, label: "Host" });
  }
  // The spy must stand before the hooks mount. The disabled useProjects adds no call, so each host
  // is asked for once.
  const demand = vi.spyOn(store, "acquireDirectoryDemand");
  const agents = renderHook(() => useAggregatedAgents());
  const projects = renderHook((enabled: boolean) => useProjects({ enabled }), { initialProps: false });
  expect(demand.mock.calls).toEqual([["one"], ["two"]]);

  const activeTurn = { turnId: "t", startedAt: null };
  tellAgents("one", { id: "old" }, { id: "gone", archivedAt: "2026-01-02T00:00:00Z" });
  tellAgents("two", { id: "new", updatedAt: "2026-01-03T00:00:00Z" }, { id: "busy", activeTurn });
  const shown = agents.result.current.agents;
  // The archived agent is missing, and the agents of both hosts are mixed in one order.
  expect(shown.map(({ id, serverLabel }) => [id, serverLabel])).toEqual([
    ["busy", "Host (two)"],
    ["new", "Host (two)"],
    ["old", "Host (one)"],
  ]);
  // Both changes reach the session store but none of the shown rows, and toBe demands the old
  // array, not an equal one.
  tellAgents("one", { id: "old", model: "not shown here" });
  act(() => changeAgentTimeline("one", "old", { record: undefined, submissions: [], newer: true }));
  expect(agents.result.current.agents).toBe(shown);

  act(() => setProjects("two", [createProject()]));
  // While disabled it shows nothing and doesn't claim to be loading, though host two already has a
  // project.
  expect(projects.result.current).toMatchObject({ projects: [], isLoading: false });
  projects.rerender(true);
  expect(projects.result.current.projects).toMatchObject([
    { projectName: "Project", hosts: [{ serverName: "Host (two)" }] },
  ]);
  const before = projects.result.current.projects;
  // Host two loses its agents but keeps its project, so the project list must not be rebuilt.
  tellAgents("two");
  expect(projects.result.current.projects).toBe(before);
  for (const serverId of ["one", "two"]) await act(() => store.removeHost(serverId));
  expect(agents.result.current.agents).toEqual([]);
});
