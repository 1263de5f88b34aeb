/*
 * Runs the hooks against a stubbed shell and fake timers, to follow the polling from failure
 * through a missing id to a known one. `readLocalDaemon` renders all of them under one query
 * client and records each change of status.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useIsLocalDaemon, useLocalDaemonServerId, useLocalDaemonServerIdState } from "./use-local-daemon-server-id";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const useAll = () => ({
  id: useLocalDaemonServerId(),
  state: useLocalDaemonServerIdState(),
  isLocal: useIsLocalDaemon(" s "),
  isBlankLocal: useIsLocalDaemon(" "),
});

function readLocalDaemon() {
  // A new client for each call, since the query's data never goes stale and would carry over into
  // the next test.
  const client = new QueryClient();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={client}>{children}</QueryClientProvider>
  );
  const seen: string[] = [];
  const { result } = renderHook(
    () => {
      const value = useAll();
      if (seen.at(-1) !== value.state.status) seen.push(value.state.status);
      return value;
    },
    { wrapper },
  );
  return { result, seen };
}

test("the shell is asked until its daemon has an id", async () => {
  const invoke = vi.fn<() => Promise<unknown>>(async () => ({ serverId: " s " }));
  // Two failures, then an answer without an id; later calls fall back to " s ", whose blanks must
  // be trimmed.
  invoke.mockRejectedValueOnce(new Error("busy")).mockRejectedValueOnce(new Error("busy")).mockResolvedValueOnce({});
  vi.stubGlobal("desktop", { platform: "linux", invoke });
  const { result, seen } = readLocalDaemon();
  // Asked at 0, 1000 and 2000 ms, so the third answer is in: resolved, but with no id yet.
  await act(() => vi.advanceTimersByTimeAsync(2100));
  expect(result.current).toMatchObject({ id: null, state: { status: "resolved", serverId: null }, isLocal: false });
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  const state = { status: "resolved", serverId: "s" };
  expect(result.current).toEqual({ id: "s", state, isLocal: true, isBlankLocal: false });
  // The fourth call, at about 3000 ms, brings the id and ends the polling, so the remaining
  // seconds add none.
  expect(invoke).toHaveBeenCalledTimes(4);
  // "loading" does not return between the two failures, although the query is asking again.
  expect(seen).toEqual(["loading", "error", "resolved"]);
});

test("elsewhere there is no such daemon", () => {
  expect(readLocalDaemon().result.current).toMatchObject({ id: null, state: { status: "resolved", serverId: null } });
});
