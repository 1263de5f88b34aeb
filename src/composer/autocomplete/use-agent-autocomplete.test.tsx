/*
 * Runs the autocomplete hook with a query cache against a fake client that lists commands and
 * searches files. A test opens the hook, draws it with new text, moves fake time on and presses
 * keys, then looks at the list and at what reached setUserInput. Drawn text and pressed text are
 * given separately, so a key can meet a field that is ahead of the list. The session store and the
 * mocks are shared by the tests, while each open makes its own query cache.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import "@/i18n/i18n";
import type { DaemonClient } from "@/client/daemon-client";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { sessionStore } from "@/session/session-store";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { useAgentAutocomplete, type AgentAutocompleteParams } from "./use-agent-autocomplete";

/**
 * Vitest lifts vi.mock above the imports, so what its factory uses has to be lifted as well.
 */
const { client, listCommands, getDirectorySuggestions } = vi.hoisted(() => {
  const calls = {
    listCommands: vi.fn<DaemonClient["listCommands"]>(),
    getDirectorySuggestions: vi.fn<DaemonClient["getDirectorySuggestions"]>(),
  };
  return { ...calls, client: calls as unknown as DaemonClient };
});
vi.mock("@/host-runtime/use-host-runtime", () => ({
  useHostRuntimeClient: () => client,
  useHostRuntimeIsConnected: () => true,
}));

sessionStore.getState().initializeSession("s", client);
// Only "a" is a known agent. The id "draft" is not in the store, so its commands depend on a
// draftConfig.
sessionStore.getState().setAgents("s", new Map([["a", normalizeAgentSnapshot(createAgentSnapshot(), "s")]]));

beforeEach(() => {
  vi.useFakeTimers();
  getDirectorySuggestions.mockReset();
  getDirectorySuggestions.mockImplementation(async ({ query }) => ({
    directories: [],
    entries: [{ path: `${query}.md`, kind: "file" }],
    error: null,
    requestId: "r",
  }));
});
afterEach(() => void vi.useRealTimers());

/**
 * No hook clears this between tests. A test that needs an empty record calls mockClear first.
 */
const setUserInput = vi.fn<AgentAutocompleteParams["setUserInput"]>();
/**
 * The async act lets timers, promises and the drawing that follows them finish before the test
 * looks.
 */
const wait = (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));

/**
 * The blanks around the folder are there to be trimmed: the search is expected in "/w".
 */
const draftConfig = { provider: "claude", cwd: " /w " };

/**
 * Given params replace the default as a whole, so open({ agentId: "a" }) has no draftConfig and
 * acts for an existing agent.
 */
function open(params: Partial<AgentAutocompleteParams> = { draftConfig }) {
  const queries = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity, networkMode: "always" } } });
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queries}>{children}</QueryClientProvider>
  );
  const { result, rerender } = renderHook(
    ({ text }: { text: string }) =>
      useAgentAutocomplete({
        userInput: text,
        cursorIndex: text.length,
        setUserInput,
        serverId: "s",
        agentId: "draft",
        canExecuteClientSlashCommand: true,
        ...params,
      }),
    { wrapper, initialProps: { text: "" } },
  );
  // Hands over the field's text without drawing it, so the hook still knows only the text last
  // given to type.
  const press = (key: string, text: string, caret = text.length) => {
    const selection = { start: caret, end: caret };
    return result.current.onKeyPress({ key, preventDefault() {}, input: { text, selection } });
  };
  return { type: (text: string) => rerender({ text }), press, list: () => result.current };
}

test("a path typed in one go is searched once, and what is chosen goes into the text as it is by then", async () => {
  const { type, press, list } = open();
  // Each pause of 30 ms is shorter than the 180 ms the hook waits for, so only "notes" is
  // searched.
  for (const text of ["@n", "@no", "@not", "@note", "@notes"]) {
    type(text);
    await wait(30);
  }
  await wait(200);
  expect(getDirectorySuggestions.mock.calls.map(([search]) => search)).toEqual([
    { cwd: "/w", query: "notes", limit: 50, includeFiles: true, includeDirectories: true },
  ]);
  // The mention goes away and comes back within the 15 seconds for which an answer stays fresh, so
  // no second search is made.
  type("");
  await wait(1000);
  type("@notes");
  await wait(1000);
  expect(getDirectorySuggestions).toHaveBeenCalledOnce();
  expect(list().options.map(({ label }) => label)).toEqual(["notes.md"]);

  // Behind the blank the caret is no longer in a mention, so the key is left to the composer.
  expect(press("Enter", "@notes ")).toBe(false);
  expect(press("Enter", "@notes, please", 6)).toBe(true);
  expect(setUserInput).toHaveBeenCalledWith('"notes.md", please', { start: 10, end: 10 });
});

test("Enter takes no file that was found for fewer letters, unless it still fits", async () => {
  const { type, press } = open();
  type("@no");
  // The first wait outlasts the typing pause, and drawing then starts the search. The second wait
  // brings its answer.
  await wait(200);
  await wait(200);
  setUserInput.mockClear();
  type("@notes");
  // The row is still "no.md", which does not fit "notes". The key is taken, but nothing is
  // written.
  expect([press("Enter", "@notes"), setUserInput.mock.calls]).toEqual([true, []]);
  expect(press("Enter", "@no.m")).toBe(true);
  expect(setUserInput).toHaveBeenCalledWith('"no.md"', { start: 7, end: 7 });
});

test("a host that can't list its commands says so, and Enter sends what was typed", async () => {
  listCommands.mockResolvedValue({ agentId: "draft", commands: [], error: "No such program", requestId: "r" });
  const { type, press, list } = open();
  type("/re");
  await wait(1000);
  expect(list().isVisible).toBe(false);
  await wait(7000);
  // One call and three retries, after 1, 2 and 4 seconds. Until the last has failed the query
  // counts as loading and the list stays hidden.
  expect(listCommands).toHaveBeenCalledTimes(4);
  expect(list()).toMatchObject({ isVisible: true, errorMessage: "No such program", options: [] });
  expect(press("Enter", "/re")).toBe(false);
});

test("Escape closes the list of files, and leaves the text alone until another one is begun", async () => {
  const { type, press, list } = open();
  type("See @no");
  await wait(1000);
  expect([list().isVisible, press("Escape", "See @no")]).toEqual([true, true]);
  await wait(0);
  type("See @not");
  expect([list().isVisible, press("Enter", "See @not")]).toEqual([false, false]);
  // The closed list belonged to the sign at offset 4. This one stands at 9, so its list opens.
  type("See @not @a");
  expect(list().isVisible).toBe(true);
});

test("a new agent without a model is asked for no commands, but files are found in its folder", async () => {
  // Drops the calls of earlier tests, which would otherwise show up in the empty record expected
  // below.
  listCommands.mockReset();
  const { type, list } = open({ cwd: "/w" });
  type("/");
  await wait(1000);
  expect([listCommands.mock.calls, list().isVisible]).toEqual([[], false]);
  type("@no");
  await wait(200);
  await wait(200);
  expect(list().options.map(({ label }) => label)).toEqual(["no.md"]);
});

test("the app's own command runs only where it would take no other words with it", async () => {
  listCommands.mockResolvedValue({ agentId: "a", commands: [], error: null, requestId: "r" });
  const onClientSlashCommand = vi.fn<() => void>();
  const { type, press } = open({ agentId: "a", onClientSlashCommand });
  type("/archive");
  await wait(1000);
  // The caret stands right behind "/archive". Running the command would empty the field and lose "
  // the report", so the name is only written in place.
  expect(press("Enter", "/archive the report", 8)).toBe(true);
  expect(onClientSlashCommand).not.toHaveBeenCalled();
  expect(setUserInput).toHaveBeenLastCalledWith("/archive the report", { start: 8, end: 8 });
  // "archive" contains "hive" but does not begin with it, so Enter writes the command out. "/arch"
  // below is a beginning, and runs it.
  type("/hive");
  expect(press("Enter", "/hive")).toBe(true);
  expect(onClientSlashCommand).not.toHaveBeenCalled();
  expect(setUserInput).toHaveBeenLastCalledWith("/archive ", { start: 9, end: 9 });
  type("/arch");
  expect(press("Enter", "/arch")).toBe(true);
  expect(onClientSlashCommand).toHaveBeenCalledOnce();
});

test("Enter chooses by what is typed, also where that is ahead of the list", async () => {
  const commands = ["re", "review", "fix"].map((name) => ({ name, description: "", argumentHint: "" }));
  listCommands.mockResolvedValue({ agentId: "a", commands, error: null, requestId: "r" });
  const { type, press, list } = open({ agentId: "a" });
  type("/");
  await wait(1000);
  // The best row is the last one, which is also where onKeyPress looks when typing is ahead.
  expect(list().options.at(-1)?.label).toBe("/re");
  // Only "/" has been drawn, so the rows are built anew for the pressed text: "rev" leads to
  // "review", while "tmp" fits none and Enter is not taken.
  expect([press("Enter", "/rev"), press("Enter", "/tmp")]).toEqual([true, false]);
  expect(setUserInput).toHaveBeenLastCalledWith("/review ", { start: 8, end: 8 });
});

test("Escape takes a command that is only begun, but no words behind it", async () => {
  listCommands.mockResolvedValue({ agentId: "a", commands: [], error: null, requestId: "r" });
  setUserInput.mockClear();
  // The fixed cursorIndex overrides the caret at the end of the text, so " the report" stands
  // behind it. The handler brings in the app's own commands, as the host lists none.
  const { type, press, list } = open({ agentId: "a", onClientSlashCommand: () => {}, cursorIndex: 3 });
  type("/ar the report");
  await wait(1000);
  expect(press("Escape", "/ar the report", 3)).toBe(true);
  await wait(0);
  expect([setUserInput.mock.calls, list().isVisible]).toEqual([[], false]);
  // Without a sign the hook forgets which list was closed, so the next "/" at offset 0 opens one
  // again.
  type("");
  type("/ar");
  expect(press("Escape", "/ar")).toBe(true);
  expect(setUserInput).toHaveBeenCalledWith("");
});
