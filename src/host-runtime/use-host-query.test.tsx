/*
 * Checks when `useHostQuery` asks its host and when it draws, for both forms of its options, with
 * a real query client and session store. The connection is a plain flag behind a mocked hook, and
 * the host's client is a fake that counts its answers. A last test covers the error of
 * `requireClient`.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { HostAwayError } from "@/client/errors";
import type { DaemonClient } from "@/client/daemon-client";
import { IsPanelActiveContext } from "@/device/panel-activity";
import { requireClient } from "@/session/require-client";
import { sessionStore } from "@/session/session-store";
import { useHostQuery } from "./use-host-query";

/**
 * Nothing is notified when this changes: the mocked hook reads it during a render, so a rerender
 * has to follow.
 */
const host = { isConnected: false };
vi.mock("./use-host-runtime", () => ({ useHostRuntimeIsConnected: () => host.isConnected }));

test.each([
  ["that the host keeps current", { isPushed: true as const }],
  ["that asks when it is shown", { dataShape: "value" as const, staleTimeMs: 0 }],
])("a query %s rests while its host is away or its panel is hidden, and then catches up", async (_, form) => {
  let answer = 0;
  const ping = vi.fn<() => Promise<number>>(async () => (answer += 1));
  sessionStore.getState().initializeSession("s", null);
  sessionStore.getState().updateSessionClient("s", { ping } as unknown as DaemonClient);
  const queryClient = new QueryClient();
  const drawn: unknown[] = [];
  function Screen() {
    const { data } = useHostQuery("s", { queryKey: ["a"], queryFn: async () => requireClient("s").ping(), ...form });
    drawn.push(data);
    return null;
  }
  const ui = (isActive: boolean) => (
    <QueryClientProvider client={queryClient}>
      <IsPanelActiveContext value={isActive}>
        <Screen />
      </IsPanelActiveContext>
    </QueryClientProvider>
  );
  const show = async (isActive: boolean, isConnected: boolean) => {
    host.isConnected = isConnected;
    view.rerender(ui(isActive));
    // Invalidating refetches queries that are enabled and mounted, so a resting one is put to the
    // test here.
    await act(() => queryClient.invalidateQueries());
  };
  host.isConnected = false;
  const view = render(ui(true));
  await show(true, false);
  await show(false, true);
  expect(ping).not.toHaveBeenCalled();
  view.rerender(ui(true));
  await waitFor(() => expect(drawn.at(-1)).toBe(1));

  await show(false, true);
  const { length } = drawn;
  // A hidden panel keeps an empty `notifyOnChangeProps`, so the 5 reaches the cache without a new
  // draw.
  await act(async () => queryClient.setQueryData(["a"], 5));
  expect([ping.mock.calls.length, drawn.length]).toEqual([1, length]);
  view.rerender(ui(true));
  // Looks at the first draw after the return, not the last: with a stale time of 0 a new fetch may
  // follow and replace the 5.
  expect(drawn[length]).toBe(5);
});

test("a host without a client is named by the error", () => {
  expect(() => requireClient("gone")).toThrow(expect.objectContaining({ serverId: "gone" }));
  expect(() => requireClient("gone", "Away")).toThrow(new HostAwayError("gone", "Away"));
});
