/*
 * Checks what navigating to a workspace does to its tabs and its address, with plain functions in
 * place of the stores and the router. Whether the workspace is known and the layout has been read
 * decides if a tab opens at once or the address carries the agent along.
 */
import { expect, test, vi } from "vitest";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import type { OpenWorkspaceTabRequest } from "@/session/workspace-layout/layout-store";
import { parseActiveWorkspaceSelection } from "./active-workspace-selection";
import { navigateWith } from "./workspace-navigation";

const place = { serverId: "h", workspaceId: "w" };

function app({ knowsWorkspace = true, agents = [] as ReturnType<typeof createAgentSnapshot>[] } = {}) {
  return {
    // The map's key has to match the workspace id in place, or the workspace counts as not here
    // yet.
    getSessionWorkspaces: () => new Map(knowsWorkspace ? [["w", createWorkspace()]] : []),
    getSessionAgents: () => agents.map((agent) => normalizeAgentSnapshot(agent, "h")),
    isWorkspaceLayoutHydrated: () => true,
    openTab: vi.fn<(input: OpenWorkspaceTabRequest) => void>(),
    rememberLastWorkspace: vi.fn<() => void>(),
    navigateToRoute: vi.fn<() => void>(),
  };
}

test("an agent's tab opens now, or with the workspace when that is not here yet", () => {
  const target = { kind: "agent" as const, agentId: "a" };
  const here = app();
  expect(navigateWith({ ...place, target, pin: true }, here)).not.toContain("open=");
  expect(here.openTab).toHaveBeenCalledWith(expect.objectContaining({ workspaceKey: "h:w", target, pin: true }));

  // With no such workspace in the session the agent travels in the address as "agent:a", encoded,
  // and no tab opens. The selection is remembered all the same.
  const away = app({ knowsWorkspace: false });
  expect(navigateWith({ ...place, target }, away)).toContain(`open=${encodeURIComponent("agent:a")}`);
  expect(away.openTab).not.toHaveBeenCalled();
  expect(away.rememberLastWorkspace).toHaveBeenCalledWith(place);
});

const asked = (id: string, attentionTimestamp: string) =>
  createAgentSnapshot({ id, workspaceId: "w", requiresAttention: true, attentionTimestamp });

// "archived" has the earliest time, 2025, but is passed over, and "idle" does not wait. Of the
// other two, "first" is a day ahead of "later".
test("without a target the workspace shows who has waited longest", () => {
  const deps = app({
    agents: [
      createAgentSnapshot({ id: "idle", workspaceId: "w" }),
      asked("later", "2026-01-02T00:00:00Z"),
      asked("first", "2026-01-01T00:00:00Z"),
      { ...asked("archived", "2025-01-01T00:00:00Z"), archivedAt: "2026-01-02T00:00:00Z" },
    ],
  });
  navigateWith(place, deps);
  // Before the layout has been read, a tab would take the place of those in it.
  navigateWith(place, { ...deps, isWorkspaceLayoutHydrated: () => false });
  // Two navigations but one tab: the second found the layout unread and opened nothing.
  expect(deps.openTab.mock.calls.map(([{ target }]) => target)).toEqual([{ kind: "agent", agentId: "first" }]);
});

test("the address tells the workspace on screen", () => {
  // A parameter may come as a list: its first entry is taken and trimmed, so [" h "] gives "h".
  const params = { serverId: [" h "], workspaceId: "w" };
  expect(parseActiveWorkspaceSelection({ pathname: "/", params })).toEqual(place);
  expect(parseActiveWorkspaceSelection({ pathname: "/settings", params })).toBeNull();
});
