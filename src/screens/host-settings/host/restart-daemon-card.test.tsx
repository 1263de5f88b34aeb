/*
 * Checks that two quick clicks on the restart button lead to one question and one restart, and
 * that the restart goes to the client the host has after the answer. A mocked runtime store serves
 * a snapshot that the test swaps while the question is still open.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { FakeApp } from "../../../../tests/fakes/app";
import { RestartDaemonCard } from "./restart-daemon-card";

/**
 * Vitest moves vi.mock above the imports, so the object its factory reads has to be hoisted too.
 */
const host = vi.hoisted(() => ({ snapshot: null as unknown }));
vi.mock("@/host-runtime/store/get-host-runtime-store", () => ({
  getHostRuntimeStore: () => ({
    getHosts: () => [],
    getSnapshot: () => host.snapshot,
    subscribe: () => () => {},
    subscribeHostList: () => () => {},
  }),
}));
afterEach(() => vi.unstubAllGlobals());

function createClient() {
  // A restart raises the pid from 1 to 2, so the status then reports another process.
  let pid = 1;
  return {
    isConnected: true,
    getLastServerInfoMessage: () => ({ serverId: "s" }),
    getDaemonStatus: async () => ({ pid }),
    restartServer: vi.fn<() => Promise<void>>(async () => void (pid += 1)),
  };
}

test("a double click restarts once, by the client that the host has when the person answers", async () => {
  // Held open by hand, so that both clicks and the change of client happen before the answer.
  const answer = Promise.withResolvers<boolean>();
  const ask = vi.fn<() => Promise<boolean>>(() => answer.promise);
  vi.stubGlobal("desktop", { dialog: { ask } });
  const [before, now] = [createClient(), createClient()];
  host.snapshot = { connectionStatus: "online", client: before };
  render(<RestartDaemonCard serverId="s" />, { wrapper: FakeApp });
  const button = screen.getByRole("button");
  fireEvent.click(button);
  fireEvent.click(button);
  host.snapshot = { connectionStatus: "online", client: now };
  answer.resolve(true);
  await vi.waitFor(() => expect(now.restartServer).toHaveBeenCalled());
  expect(ask).toHaveBeenCalledOnce();
  // Counts per client: no restart for the one from before, one for the current one.
  expect([before, now].map(({ restartServer }) => restartServer.mock.calls.length)).toEqual([0, 1]);
});
