/*
 * Runs the file search hook against a client whose answers take 50 ms on a fake clock, and looks
 * at files, loading and error at chosen moments. The place and the connection are shared objects
 * that the mocks read on each call, so a test can change them between two renders.
 */
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonRpcError } from "@/client/errors";
import { sessionStore } from "@/session/session-store";
import { FakeApp } from "../../tests/fakes/app";
import { useWorkspaceFileSearch } from "./use-workspace-file-search";

/**
 * Vitest moves `vi.mock` above the imports, so what its factories use has to be hoisted as well.
 */
const place = vi.hoisted(() => ({ serverId: "s", workspaceId: "w" }));
const line = vi.hoisted(() => ({ isConnected: true }));
vi.mock("@/host-runtime/use-host-runtime", () => ({ useHostRuntimeIsConnected: () => line.isConnected }));
vi.mock("@/replica/opening-workspaces/last-workspace", () => ({ useActiveWorkspaceSelection: () => place }));
vi.mock("@/replica/workspace/use-workspaces", () => ({ useWorkspaceDirectory: () => `/${place.workspaceId}` }));

const ask = vi.fn<DaemonClient["getDirectorySuggestions"]>();
// The session id must equal `place.serverId`, and the client has just the one method.
sessionStore.getState().initializeSession("s", { getDirectorySuggestions: ask } as unknown as DaemonClient);

beforeEach(() => {
  vi.useFakeTimers();
  place.workspaceId = "w";
  // A reset also takes away the implementation, so it is set anew before each test.
  ask.mockReset();
  // Each answer takes 50 ms.
  ask.mockImplementation(async ({ query }) => {
    await new Promise((resolve) => setTimeout(resolve, 50));
    // Two ways to fail: "refused" rejects the call, while "bad" gets an answer that carries an
    // error beside its entries.
    if (query === "refused") throw new DaemonRpcError({ requestId: "r", error: "No", requestType: "x", code: "y" });
    const error = query === "bad" ? "Too odd" : null;
    // The backslash is on purpose: the tests expect "src/ab.ts" to come out.
    return { directories: [], entries: [{ path: `src\\${query}.ts`, kind: "file" }], error, requestId: "r" };
  });
});
afterEach(() => void vi.useRealTimers());

function search() {
  const { result, rerender } = renderHook(useWorkspaceFileSearch, {
    wrapper: FakeApp,
    initialProps: { enabled: false, query: "" },
  });
  /** Types a text, and gives what is to be seen after a while. */
  return async (query: string, ms: number) => {
    // Only an empty text turns the search off; a blank one is still searched for.
    rerender({ enabled: query !== "", query });
    // In steps, since nothing is drawn before the end of each.
    for (let time = 0; time <= ms; time += 10) await act(() => vi.advanceTimersByTimeAsync(time && 10));
    const { files, loading, error } = result.current;
    return [files.map(({ filePath }) => filePath).join(), loading, error];
  };
}

test("asks once the person pauses, and shows what was found last until the answer comes", async () => {
  const type = search();
  expect(await type("a", 90)).toEqual(["", true, null]);
  expect(await type("ab", 90)).toEqual(["", true, null]);
  expect(ask).not.toHaveBeenCalled();
  // These 80 ms add to the 90 before, as the text stayed the same: 170 ms cover the pause and the
  // answer.
  expect(await type("ab", 80)).toEqual(["src/ab.ts", false, null]);
  expect(await type("abc", 120)).toEqual(["src/ab.ts", true, null]);
  expect(await type("abcd", 40)).toEqual(["src/ab.ts", true, null]);
  expect(await type("abcd", 200)).toEqual(["src/abcd.ts", false, null]);
  // "a" is missing, since "ab" replaced it before the pause was over.
  expect(ask.mock.calls.map(([{ query }]) => query)).toEqual(["ab", "abc", "abcd"]);
  // The answer takes 50 of these 70 ms, so a blank text does not wait out the pause.
  expect(await type(" ", 70)).toEqual(["src/ .ts", false, null]);
});

test("what was found goes with its workspace, and when the field is emptied", async () => {
  const type = search();
  await type("a", 200);
  expect(await type("", 200)).toEqual(["", false, null]);
  expect(await type("b", 50)).toEqual(["", true, null]);
  await type("b", 200);
  place.workspaceId = "other";
  // No time passes here: the files of the former workspace must be gone with the first render.
  expect(await type("b", 0)).toEqual(["", true, null]);
});

test("an error shows until something else is typed", async () => {
  const type = search();
  expect(await type("bad", 200)).toEqual(["", false, "Too odd"]);
  // The old error goes at once, before the new text has an answer.
  expect(await type("refused", 0)).toEqual(["", true, null]);
  expect(await type("refused", 200)).toEqual(["", false, "No"]);
});

test("a host that is away is named as the reason, rather than that there is no such file", async () => {
  // `beforeEach` does not reset this, so the test puts it back at its end.
  line.isConnected = false;
  expect(await search()("a", 200)).toEqual(["", false, "The host is not connected"]);
  line.isConnected = true;
});
