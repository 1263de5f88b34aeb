/*
 * Renders the agent route against a fake router, a fake host store and a spy in place of
 * `navigateToAgent`, while the resolution rules, the query and the view are the real ones. A test
 * sets `host.snapshot`, calls `host.changed()` to make the hooks read it, and checks the screen or
 * the spies. The `host` object and the session "s" are shared by the tests.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import "@/ui/register-themes";
import "@/i18n/i18n";
import type { DaemonClient } from "@/client/daemon-client";
import { sessionStore } from "@/session/session-store";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { HostAgentReadyRoute } from "./agent-route";

/**
 * Vitest lifts `vi.mock` above the imports, so whatever the factories use must be created in
 * `vi.hoisted`. `canGoBack` returns false, which sends the Back button down its `replace` path.
 */
const { router, navigateToAgent, fetchAgent, host } = vi.hoisted(() => ({
  router: { replace: vi.fn<(route: string) => void>(), push: vi.fn<(route: string) => void>(), canGoBack: () => false },
  navigateToAgent: vi.fn<(place: object) => void>(),
  fetchAgent: vi.fn<() => Promise<unknown>>(),
  host: {
    isRouteFocused: true,
    snapshot: {},
    listeners: new Set<() => void>(),
    // Replacing `host.snapshot` alone tells nobody. Call this afterwards, inside `act`, so that
    // the subscribed components render again.
    changed(): void {
      for (const listener of host.listeners) listener();
    },
    runProbeCycleNow: vi.fn<(serverId: string) => Promise<void>>(async () => {}),
  },
}));
vi.mock("expo-router", () => ({
  router,
  useIsFocused: () => host.isRouteFocused,
  useLocalSearchParams: () => ({ serverId: "s", agentId: "a" }),
}));
vi.mock("@/replica/opening-workspaces/go-to-agent", () => ({ navigateToAgent }));
vi.mock("@/host-runtime/store/get-host-runtime-store", () => {
  const hosts = [{ serverId: "s", label: "Studio" }];
  const store = {
    subscribeHostList: () => () => {},
    getHosts: () => hosts,
    getHostRegistryStatus: () => "ready",
    hasBooted: () => true,
    subscribe(_serverId: string, listener: () => void) {
      host.listeners.add(listener);
      return () => void host.listeners.delete(listener);
    },
    getSnapshot: () => host.snapshot,
    prepareAgentRoute: async () => {},
    runProbeCycleNow: host.runProbeCycleNow,
  };
  return { getHostRuntimeStore: () => store };
});

const online = { client: { fetchAgent }, connectionStatus: "online", clientGeneration: 1, lastError: null };
/**
 * Keeps `clientGeneration` at 1, so going offline and online again leaves the query key unchanged.
 */
const offline = { ...online, client: null, connectionStatus: "offline", lastError: "ECONNREFUSED" };

function show(snapshot: object): void {
  host.snapshot = snapshot;
  render(
    <QueryClientProvider client={new QueryClient()}>
      <HostAgentReadyRoute />
    </QueryClientProvider>,
  );
}

// The route fetches through the session's client, so that client gets the same spy; the cast
// covers the methods it lacks.
sessionStore.getState().initializeSession("s", { fetchAgent } as unknown as DaemonClient);
beforeEach(() => void vi.clearAllMocks());

test("an agent's address leads to its workspace as soon as its host can say which that is", async () => {
  show(offline);
  expect(screen.getByText("Studio is offline")).toBeTruthy();
  expect(screen.getByText("ECONNREFUSED")).toBeTruthy();
  fireEvent.click(screen.getByText("Retry"));
  expect(host.runProbeCycleNow).toHaveBeenCalledWith("s");

  // The first call fails and later ones succeed, so the first Retry on a lookup error finds the
  // workspace.
  fetchAgent.mockRejectedValueOnce(new Error("no disk")).mockResolvedValue({ agent: { workspaceId: "w" } });
  host.snapshot = online;
  act(() => host.changed());
  expect(await screen.findByText("no disk")).toBeTruthy();
  fireEvent.click(screen.getByText("Retry"));
  await vi.waitFor(() =>
    expect(navigateToAgent).toHaveBeenCalledWith({ serverId: "s", agentId: "a", workspaceId: "w", pin: true }),
  );
  for (const snapshot of [offline, online]) {
    host.snapshot = snapshot;
    await act(async () => host.changed());
  }
  // Three calls: the failure, the retry, and the one after the host came back. The third answer
  // names "w" again, which was already handled, so the count of navigations stays at one.
  await vi.waitFor(() => expect(fetchAgent).toHaveBeenCalledTimes(3));
  await vi.waitFor(() => expect(screen.queryByTestId("agent-route-fetching")).toBeNull());
  expect(navigateToAgent).toHaveBeenCalledOnce();
});

test("an agent that the host does not know is said to be missing, with a way back", async () => {
  fetchAgent.mockResolvedValue(null);
  show(online);
  await screen.findByText("Agent not found");
  expect(navigateToAgent).not.toHaveBeenCalled();
  expect(router.replace).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText("Back"));
  expect(router.replace).toHaveBeenCalledExactlyOnceWith("/h/s");
});

test("an older host's agent is at home in its directory", async () => {
  // The agent names no workspace, so its directory stands in: "/old/" goes in and "/old" comes
  // out, without the trailing slash.
  fetchAgent.mockResolvedValue({ agent: createAgentSnapshot({ cwd: "/old/" }) });
  show(online);
  await vi.waitFor(() => expect(navigateToAgent).toHaveBeenCalledOnce());
  expect(navigateToAgent.mock.lastCall?.[0]).toMatchObject({ agentId: "a", workspaceId: "/old" });
});

test("nobody is led away from another screen", async () => {
  fetchAgent.mockResolvedValue({ agent: { workspaceId: "w" } });
  host.isRouteFocused = false;
  show(online);
  await vi.waitFor(() => expect(screen.queryByTestId("agent-route-fetching")).toBeNull());
  expect(navigateToAgent).not.toHaveBeenCalled();
  host.isRouteFocused = true;
  // A fresh copy with equal values still counts as a new snapshot by identity. That forces the
  // render in which the mocked `useIsFocused` is read again, as the mock does not announce
  // changes.
  host.snapshot = { ...online };
  act(() => host.changed());
  await vi.waitFor(() => expect(navigateToAgent).toHaveBeenCalledOnce());
});
