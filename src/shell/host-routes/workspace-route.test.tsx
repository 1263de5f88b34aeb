/*
 * Drives the workspace route, its deck and the holder around them against the real session and
 * layout stores, with the router, the hosts and the workspace screen mocked. A small router made
 * of one address and its listeners rerenders the route on each move. The tests share the stores
 * and run in order: the second relies on the workspaces the first has put there.
 */
import { act, render, screen } from "@testing-library/react";
import { useEffect, useSyncExternalStore } from "react";
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import { Listeners } from "@/base/listeners";
import { buildHostWorkspaceOpenRoute, buildHostWorkspaceRoute } from "@/navigation/host-routes";
import { encodeWorkspaceIdForPathSegment } from "@/navigation/path-segment";
import { sessionStore } from "@/session/session-store";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { WorkspaceDeckHolder } from "./workspace-deck-holder";
import { HostWorkspaceIndexRoute } from "./workspace-route";

/**
 * Mock factories are hoisted above the imports, so what they use has to be hoisted too.
 */
const app = vi.hoisted(() => ({
  address: new URL("http://app/"),
  // This and useAddress are replaced further down, where Listeners can be used. The mocks reach
  // them through app at call time and so get the later ones.
  navigate: (_route: string) => {},
  useAddress: () => app.address,
  useParams() {
    const { pathname, searchParams } = app.useAddress();
    // "/h/s/workspace/w" splits into "", "h", "s", "workspace", "w"; the gaps skip the parts that
    // are not parameters.
    const [, , serverId, , workspaceId] = pathname.split("/");
    return { serverId, workspaceId, open: searchParams.get("open") ?? undefined };
  },
  mounted: vi.fn<(workspaceId: string) => void>(),
}));
vi.mock("expo-router", () => ({
  useIsFocused: () => true,
  router: { setParams: () => app.navigate(app.address.pathname) },
  useLocalSearchParams: () => app.useParams(),
  useGlobalSearchParams: () => app.useParams(),
  usePathname: () => app.useAddress().pathname,
  useRootNavigationState: () => ({ key: "root" }),
}));
vi.mock("@/host-runtime/use-hosts", () => ({
  useHostRegistryStatus: () => "ready",
  useHosts: () => [{ serverId: "s" }],
  useIsLookingForHosts: () => false,
}));
vi.mock("@/screens/workspace/workspace-screen", () => ({
  WorkspaceScreen({ workspaceId, recoveryRequested }: { workspaceId: string; recoveryRequested: boolean }) {
    // Runs once for each mount, not for each render, so its calls count how often a workspace was
    // mounted anew.
    useEffect(() => app.mounted(workspaceId), [workspaceId]);
    return recoveryRequested ? `${workspaceId}, or its archive` : workspaceId;
  },
}));

const moves = new Listeners();
app.navigate = (route) => {
  // A new URL object for each move is what makes useSyncExternalStore see a change; between moves
  // the snapshot stays the same object, as it requires.
  app.address = new URL(route, app.address);
  moves.call();
};
app.useAddress = () => useSyncExternalStore(moves.add.bind(moves), () => app.address);

const openTab = vi.spyOn(getWorkspaceLayoutStore().getState(), "openTab");
const { initializeSession, setWorkspaces, setHasHydratedWorkspaces } = sessionStore.getState();

/** As the router does it, which also writes the address bar. */
function go(route: string): void {
  history.replaceState({ id: "entry" }, "", route);
  act(() => app.navigate(route));
}

test("the tab that an address asks for is opened once, when its workspace is there", () => {
  initializeSession("s", null);
  go(buildHostWorkspaceOpenRoute("s", "w", "agent:a"));
  render(<HostWorkspaceIndexRoute />, { wrapper: WorkspaceDeckHolder });
  // The intent is for an agent and the workspace is not known yet, so the route waits.
  expect(openTab).not.toHaveBeenCalled();
  act(() => {
    setWorkspaces(
      "s",
      new Map([
        ["w", createWorkspace()],
        ["v", createWorkspace({ id: "v" })],
      ]),
    );
    setHasHydratedWorkspaces("s", true);
  });
  const target = { kind: "agent", agentId: "a" };
  expect(openTab.mock.calls).toEqual([[expect.objectContaining({ workspaceKey: "s:w", target, pin: true })]]);
  // The router and the browser hold the address separately. Joined, they are empty only if "open"
  // is gone from both.
  expect(app.address.search + location.search).toBe("");
  // Stripping the browser's address must keep the history entry's state, which go() has set.
  expect(history.state).toEqual({ id: "entry" });

  // The route is still mounted and remembers "s:w:agent:a" as executed, so the same intent opens
  // nothing. The second one names no tab, but is cleared from the address all the same.
  for (const intent of ["agent:a", "nonsense"]) go(buildHostWorkspaceOpenRoute("s", "w", intent));
  expect(openTab).toHaveBeenCalledOnce();
  expect(location.pathname).toBe(`/h/s/workspace/${encodeWorkspaceIdForPathSegment("w")}`);
  expect(location.search).toBe("");
});

test("going to and fro between workspaces mounts each once, until its host removes it", () => {
  app.mounted.mockClear();
  const routes = ["w", "v", "w", "v"].map((id) => buildHostWorkspaceRoute("s", id));
  go(routes[0]!);
  render(<HostWorkspaceIndexRoute />, { wrapper: WorkspaceDeckHolder });
  for (const route of routes) go(route);
  // Four visits, two mounts: the deck keeps "w" hidden while "v" is shown, and the other way
  // round.
  expect(app.mounted.mock.calls).toEqual([["w"], ["v"]]);
  // "w" is inactive here, and its entry is dropped once the hydrated list lacks it.
  act(() => setWorkspaces("s", new Map([["v", createWorkspace({ id: "v" })]])));
  expect(screen.queryByText("w")).toBeNull();
  expect(screen.getByText("v")).toBeTruthy();
});

test("a workspace that the device remembers shows the right tab before its host answers, and may be gone by then", () => {
  openTab.mockClear();
  // Puts the store into the state before a host's answer: a workspace is known, but not confirmed.
  setHasHydratedWorkspaces("s", false);
  setWorkspaces("s", new Map([["w", createWorkspace()]]));
  go(buildHostWorkspaceOpenRoute("s", "w", "agent:a"));
  render(<HostWorkspaceIndexRoute />, { wrapper: WorkspaceDeckHolder });
  expect(openTab).toHaveBeenCalledOnce();
  act(() => {
    setWorkspaces("s", new Map());
    setHasHydratedWorkspaces("s", true);
  });
  // The intent has been cleared by now. The route still knows that "w" was opened for an agent,
  // which keeps the recovery flag set, and the active entry stays although its workspace is gone.
  expect(screen.getByText("w, or its archive")).toBeTruthy();
});
