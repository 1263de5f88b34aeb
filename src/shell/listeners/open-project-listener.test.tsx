/*
 * Drives OpenProjectListener through one long run against a fake host store and a fake desktop
 * shell. The store's state is one shared object that `change` alters before it wakes the
 * listeners, while shell events come in through `tell`. The steps build on each other: a folder
 * from a cold start, then one whose host has to be chosen, then one that arrives while the second
 * is still being added.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { useHostChooserStore } from "@/screens/hosts/host-chooser-store";
import { sessionStore } from "@/session/session-store";
import { createProject } from "../../../tests/fakes/workspace-descriptors";
import { OpenProjectListener } from "./open-project-listener";

/**
 * Hoisted because Vitest moves the vi.mock factories above the imports, and the store's factory
 * reads it.
 */
const { host } = vi.hoisted(() => ({
  host: {
    hosts: [] as { serverId: string }[],
    isLoaded: false,
    snapshot: { client: null, connectionStatus: "connecting" },
    accepted: vi.fn<(serverId: string, project: object) => void>(),
    listeners: new Set<() => void>(),
  },
}));
vi.mock("expo-router", () => ({ router: {} }));
vi.mock("../start-up/bootstrap-provider", () => ({ useStoreReady: () => true }));
vi.mock("@/host-runtime/store/get-host-runtime-store", () => {
  const add = (listener: () => void) => {
    host.listeners.add(listener);
    return () => void host.listeners.delete(listener);
  };
  const store = {
    subscribeHostList: add,
    // The server id is ignored: listeners of the host list and of a host share one set, so a
    // single change wakes them all.
    subscribe: (_serverId: string, listener: () => void) => add(listener),
    getHosts: () => host.hosts,
    isHostRegistryLoaded: () => host.isLoaded,
    getSnapshot: () => host.snapshot,
    acceptProjectSnapshot: host.accepted,
  };
  return { getHostRuntimeStore: () => store };
});

/** Lets everything happen that the change leads to. */
const change = (fields: object) =>
  act(async () => {
    Object.assign(host, fields);
    for (const listener of host.listeners) listener();
  });

/**
 * Becomes the listener's own handler once it subscribes to the shell's event.
 */
let tell = (_event: unknown) => {};

test("a folder handed over at a cold start is added once, when its host can take it", async () => {
  const addProject = vi.fn<(path: string) => Promise<object>>(async () => ({
    project: createProject(),
    error: null,
    errorCode: null,
  }));
  vi.stubGlobal("desktop", {
    platform: "linux",
    invoke: async () => ({}),
    getPendingOpenProject: async () => "/early",
    events: { on: (_name: string, listener: typeof tell) => void (tell = listener) },
  });
  render(
    <QueryClientProvider client={new QueryClient()}>
      <OpenProjectListener />
    </QueryClientProvider>,
  );
  // Lets the shell's answer "/early" arrive while the registry is not loaded, so the path has to
  // be put off.
  await change({});
  await change({ isLoaded: true, hosts: [{ serverId: "s" }] });
  const online = { client: { addProject }, connectionStatus: "online" };
  await change({ snapshot: online });
  // Being online is not enough: the session has no server info yet, so the folder still waits.
  expect(addProject).not.toHaveBeenCalled();

  const { initializeSession, updateSessionServerInfo } = sessionStore.getState();
  initializeSession("s", null);
  const features = { projectAdd: true, stableProjectIdentity: true };
  await act(async () => updateSessionServerInfo("s", { serverId: "s", features }));
  expect(addProject.mock.calls).toEqual([["/early"]]);
  expect(host.accepted).toHaveBeenCalledWith("s", expect.objectContaining({ projectId: "p" }));

  await change({ hosts: [{ serverId: "s" }, { serverId: "other" }] });
  // A blank path is trimmed to nothing and must not open the chooser, even with two hosts to
  // choose from.
  await act(async () => tell({ payload: { path: " " } }));
  expect(useHostChooserStore.getState().request).toBeNull();
  await act(async () => tell({ payload: { path: "/late" } }));
  const { title, serverIds, onChooseHost } = useHostChooserStore.getState().request!;
  expect([title, serverIds]).toEqual(["Choose host", ["s", "other"]]);
  // Keeps the answer for "/late" open while the connection drops and returns. The host then
  // becomes ready a second time, and the folder must still be sent only once.
  const { promise, resolve } = Promise.withResolvers<object>();
  addProject.mockReturnValueOnce(promise);
  await act(async () => onChooseHost("s"));
  await change({ snapshot: { ...online, connectionStatus: "offline" } });
  await change({ snapshot: online });

  // The next one waits for its host while the last one comes to its end.
  await act(async () => tell({ payload: { path: "/next" } }));
  await change({ snapshot: { ...online, connectionStatus: "offline" } });
  // "/next" takes the place of "/late" as the pending folder, but cannot be sent while the host is
  // offline.
  await act(async () => useHostChooserStore.getState().request!.onChooseHost("s"));
  // "/late" settles now and may clear only itself. If it cleared "/next" as well, the third call
  // below would be missing.
  await act(async () => resolve({ project: createProject(), error: null }));
  await change({ snapshot: online });
  expect(addProject.mock.calls).toEqual([["/early"], ["/late"], ["/next"]]);
  vi.unstubAllGlobals();
});
