/*
 * Checks when a long press in the list archives at once and when it asks first. The session store
 * holds a newer status than the rows passed in, and the mocked row turns a click into a long
 * press, so each click runs the list's real decision. The steps share one archive mock whose call
 * count builds up, so their order matters.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { createAgentSnapshot } from "../../../../tests/fakes/agent-snapshot";
import { FakeApp } from "../../../../tests/fakes/app";
import type { DaemonClient } from "@/client/daemon-client";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { sessionStore } from "@/session/session-store";
import { AgentList } from "./agent-list";
import type { SessionRow } from "./session-row";

/**
 * Hoisted because vi.mock factories run before the imports. It returns a promise since the list
 * chains catch on the result.
 */
const archiveAgent = vi.hoisted(() => vi.fn<() => Promise<void>>(async () => {}));
vi.mock("@/host-runtime/use-archive-agent", () => ({ useArchiveAgent: () => ({ archiveAgent }) }));
const isConnected = vi.hoisted(() => vi.fn<() => boolean>(() => true));
vi.mock("@/host-runtime/use-host-runtime", () => ({ useHostRuntimeIsConnected: isConnected }));
vi.mock("@/replica/opening-workspaces/go-to-agent", () => ({}));
vi.mock("./session-row", () => ({
  SessionRow: ({ agent, onLongPress }: Parameters<typeof SessionRow>[0]) => (
    <button onClick={() => onLongPress(agent)}>{agent.id}</button>
  ),
}));

const agentOf = (id: string, status: "idle" | "running") =>
  normalizeAgentSnapshot(createAgentSnapshot({ id, status }), "s");

test("an agent that has begun since the list was fetched is not stopped without a question", () => {
  sessionStore.getState().initializeSession("s", {} as unknown as DaemonClient);
  sessionStore.getState().setAgents("s", new Map([["begun", agentOf("begun", "running")]]));
  // Both rows say idle; only the store knows that "begun" is running.
  const agents = ["begun", "idle"].map((id) => ({
    ...agentOf(id, "idle"),
    serverLabel: "Studio",
    pendingPermissionCount: 0,
  }));
  const list = (
    <AgentList agents={agents} isRefreshing={false} onRefresh={() => {}} listFooterComponent={<i />} search="" />
  );
  render(list, { wrapper: FakeApp });

  // Idle in the list and not put in the store as running, so it is archived without a sheet.
  fireEvent.click(screen.getByText("idle"));
  expect(archiveAgent.mock.calls).toEqual([[{ serverId: "s", agentId: "idle" }]]);
  fireEvent.click(screen.getByText("begun"));
  expect(screen.getByRole("alertdialog")).toBeTruthy();
  // Still the one call from "idle": the sheet alone archives nothing.
  expect(archiveAgent).toHaveBeenCalledOnce();

  fireEvent.click(screen.getByRole("button", { name: "Cancel" }));
  // The line is down, and the client still there.
  isConnected.mockReturnValue(false);
  fireEvent.click(screen.getByText("begun"));
  expect(screen.getByRole("alertdialog", { name: "Host offline" })).toBeTruthy();
  // The button is disabled while the host is offline, so the count stays at one.
  fireEvent.click(screen.getByRole("button", { name: "Archive" }));
  expect(archiveAgent).toHaveBeenCalledOnce();
});
