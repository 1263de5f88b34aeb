/*
 * Renders the hook with no client and feeds its list by writing to the query cache. That leaves
 * the time of each list as the one thing that decides whether a started script's terminal stays
 * known.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { useWorkspaceTerminals } from "./use-workspace-terminals";

const settle = (change: () => void) =>
  act(async () => {
    change();
    // A timer's turn inside act lets the query's delayed notifications reach the hook before
    // anything is checked.
    await new Promise((resolve) => setTimeout(resolve));
  });

test("a script that was just started keeps its terminal's tab, whatever list came while the host was asked", async () => {
  const queryClient = new QueryClient();
  const onEvent = vi.fn<() => void>();
  const { result } = renderHook(
    () =>
      useWorkspaceTerminals({
        serverId: "s",
        workspaceId: "w",
        client: null,
        isConnected: false,
        isRouteFocused: true,
        workspaceDirectory: "/repo",
        isMissingWorkspaceDirectory: false,
        workspaceScripts: [],
        onTerminalCreated: onEvent,
        onScriptTerminalSelected: onEvent,
        onWorkspacePathUnavailable: onEvent,
        onTerminalCreateQueued: onEvent,
        onTerminalCreateFailed: onEvent,
      }),
    { wrapper: ({ children }) => <QueryClientProvider client={queryClient}>{children}</QueryClientProvider> },
  );
  // Kept from the first drawing on purpose: its handler is called after a newer list has come, and
  // must read the list's time from the cache, 1000, not from its own drawing.
  const pressed = result.current;
  const tellOfNone = (updatedAt: number) =>
    settle(() => queryClient.setQueryData(pressed.queryKey, { terminals: [], requestId: "r" }, { updatedAt }));
  await tellOfNone(1000);
  act(() => pressed.handleScriptTerminalStarted("t"));
  // This rewrites the list but keeps its time at 1000, so it doesn't count as news from the host,
  // and "t" stays.
  await settle(() => result.current.forgetTerminals(["another that was just closed"]));
  expect(result.current.knownTerminalIds).toEqual(["t"]);
  // 2000 is later than the 1000 noted for "t", so this empty list is believed and "t" goes.
  await tellOfNone(2000);
  expect(result.current.knownTerminalIds).toEqual([]);
});
