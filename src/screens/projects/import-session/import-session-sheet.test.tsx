/*
 * Draws the sheet with a real query client against a host played by `answer`, and checks what is
 * asked, listed and imported. `show` mounts the sheet and returns a function that hides or shows
 * it again with the same cache. `asked` takes the requests made since its last call, `rows` reads
 * the list from the screen, and `pass` moves the fake clock. The steps within a test build on one
 * another, so their order matters.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import type { DaemonClient } from "@/client/daemon-client";
import { sessionStore } from "@/session/session-store";
import ImportSessionSheet from "./import-session-sheet";

/**
 * `vi.mock` calls are moved above the imports, so the data for their factories is made by
 * `vi.hoisted` to exist by then.
 */
const entries = vi.hoisted(() => ["a", "b"].map((provider) => ({ provider, enabled: true, label: provider })));
vi.mock("@/ui/use-compact-form-factor", () => ({ useIsCompactFormFactor: () => false }));
vi.mock("@/host-runtime/use-host-query", () => ({ useCanAskHost: () => true }));
// Turns on each host feature that the sheet asks about: the search field is shown, and a workspace
// can be imported into without the upgrade notice.
vi.mock("@/session/host-features", () => ({ useHostFeature: () => true }));
vi.mock("@/host-runtime/use-hosts", () => ({
  useHosts: () => [{ serverId: "s", label: "Studio" }],
  useHostName: () => "Studio",
}));
vi.mock("@/host-runtime/across-hosts/use-projects", () => ({ useHostProjects: () => [] }));
vi.mock("@/providers/snapshot/use-providers-snapshot", () => ({
  useProvidersSnapshot: () => ({ entries, supportsSnapshot: true }),
}));

type Client = Pick<DaemonClient, "fetchRecentProviderSessions" | "importAgent">;
const fetchRecentProviderSessions = vi.fn<Client["fetchRecentProviderSessions"]>();
const importAgent = vi.fn<Client["importAgent"]>();
const callbacks = {
  onClose: vi.fn<() => void>(),
  onImported: vi.fn<() => void>(),
  onImportedAgent: vi.fn<(id: string) => void>(),
};

/** Each provider has twenty sessions, "a 1" to "a 20", half of them in the workspace's folder. */
function answer({ providers = [], cwd, limit, query = "" }: Parameters<Client["fetchRecentProviderSessions"]>[0] = {}) {
  // An odd index lies in "/w", so the even titles are the workspace's: "a 2", "a 4" and so on, ten
  // for each provider, while "a 1" lies in "/other".
  const sessions = Array.from({ length: 20 }, (_, index) => ({
    providerId: providers[0]!,
    providerLabel: "",
    providerHandleId: `${index + 1}`,
    cwd: index % 2 ? "/w" : "/other",
    title: `${providers[0]} ${index + 1}`,
    firstPromptPreview: null,
    lastPromptPreview: null,
    lastActivityAt: "2026-01-01T00:00:00Z",
  }));
  // The limit is applied after the filters, so it counts matches: a limit of 45 still gives no
  // more than the twenty there are.
  const found = sessions.filter((session) => session.title.includes(query) && (!cwd || session.cwd === cwd));
  return Promise.resolve({ requestId: "", entries: found.slice(0, limit) });
}

const rows = () => screen.queryAllByRole("button", { name: /^[ab] \d/ }).map(({ textContent }) => textContent);
/**
 * The lookahead keeps "a 1" from also matching "a 10" to "a 19", which would make `getByRole`
 * throw.
 */
const row = (title: string) => screen.getByRole("button", { name: new RegExp(`^${title}(?!\\d)`) });
/**
 * Reads and forgets the requests, so that the next call tells of later ones alone. The mocked
 * answer stays in place.
 */
const asked = () => {
  const requests = fetchRecentProviderSessions.mock.calls.map(([request]) => request);
  fetchRecentProviderSessions.mockClear();
  return requests;
};
/**
 * Promises settle along with the timers, so `pass(0)` lets answers arrive that need no time.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

/**
 * With an infinite `staleTime` as the default, cached lists do not age by themselves: a list seen
 * before is asked for again when something invalidates it.
 */
function show(scope: { cwd?: string; workspaceId?: string } = {}) {
  const client = { fetchRecentProviderSessions, importAgent } as unknown as DaemonClient;
  sessionStore.getState().initializeSession("s", client);
  const queryClient = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  const sheet = (visible: boolean) => (
    <QueryClientProvider client={queryClient}>
      <ImportSessionSheet visible={visible} client={client} serverId="s" {...scope} {...callbacks} />
    </QueryClientProvider>
  );
  const { rerender } = render(sheet(true));
  return async (visible: boolean) => {
    rerender(sheet(visible));
    await pass(500);
  };
}

// Clearing the mocks forgets their calls. The plain answer is set again because the first test
// puts a slow one in its place.
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  fetchRecentProviderSessions.mockImplementation(answer);
});

test("each provider is asked once for each question, and the rows stay until the answer comes", async () => {
  const setVisible = show();
  await pass(0);
  expect(asked()).toEqual([
    { providers: ["a"], limit: 15 },
    { providers: ["b"], limit: 15 },
  ]);
  // The limit goes from 15 to 45, and each provider then gives all of its twenty sessions, which
  // makes forty rows.
  fireEvent.click(screen.getByRole("button", { name: "Load more" }));
  await pass(0);
  expect(asked().map((request) => request?.limit)).toEqual([45, 45]);
  expect(rows()).toHaveLength(40);

  fetchRecentProviderSessions.mockImplementation(async (request) => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    return answer(request);
  });
  const search = screen.getByPlaceholderText("Search sessions...");
  // The three changes come with no time between them, so just the last one outlasts the search
  // pause and becomes a question.
  for (const value of ["a", "a ", "a 7"]) fireEvent.change(search, { target: { value } });
  // The requests leave after 200 ms and are answered 100 ms later, so at 250 ms the forty old rows
  // still stand. The next 150 ms bring the answer.
  await pass(250);
  expect(asked()).toEqual([
    { providers: ["a"], limit: 15, query: "a 7" },
    { providers: ["b"], limit: 15, query: "a 7" },
  ]);
  expect(rows()).toHaveLength(40);
  await pass(150);
  expect(rows()).toHaveLength(1);

  // Opening again clears the search and puts the limit back to 15, a question whose answers are
  // still cached: fifteen rows for each provider and no request.
  await setVisible(false);
  await setVisible(true);
  expect(rows()).toHaveLength(30);
  expect(asked()).toEqual([]);
});

test("a session is imported once, into the workspace that lists it, and then asked about anew everywhere", async () => {
  const setVisible = show({ cwd: "/w", workspaceId: "w" });
  await pass(0);
  expect(rows()).toHaveLength(20);
  importAgent.mockRejectedValueOnce(new Error("No"));
  fireEvent.click(row("a 2"));
  await pass(0);
  expect(screen.getByRole("alert").textContent).toBe("Could not import selected session.");
  expect(callbacks.onClose).not.toHaveBeenCalled();

  importAgent.mockResolvedValue({ id: "agent" } as Awaited<ReturnType<Client["importAgent"]>>);
  importAgent.mockClear();
  // The second row is pressed while the first import is under way, and is ignored.
  fireEvent.click(row("a 2"));
  fireEvent.click(row("b 2"));
  await pass(0);
  expect(importAgent.mock.calls).toEqual([[{ providerId: "a", providerHandleId: "2", cwd: "/w", workspaceId: "w" }]]);
  expect(callbacks.onImportedAgent.mock.calls).toEqual([["agent"]]);
  await setVisible(false);
  // Drops the requests made so far, so that those counted next come from the reopened sheet.
  asked();

  await setVisible(true);
  expect(asked()).toHaveLength(2);
  fireEvent.click(screen.getByRole("button", { name: "Show all" }));
  await pass(0);
  // This session lies outside "/w" and was reached through the list of the whole host, so it is
  // sent without a workspace and reported by `onImported` instead of `onImportedAgent`.
  fireEvent.click(row("a 1"));
  await pass(0);
  expect(importAgent.mock.lastCall).toEqual([{ providerId: "a", providerHandleId: "1", cwd: "/other" }]);
  expect(callbacks.onImported).toHaveBeenCalledOnce();
});

test("a provider that fails is named and can be asked again, while the others are listed", async () => {
  // The single failure meets the first request, which is the one for "a". The retry gets the usual
  // answer, so the rows go from 15 to 30.
  fetchRecentProviderSessions.mockRejectedValueOnce(new Error("No"));
  show();
  await pass(0);
  expect(screen.getByText("Could not load a sessions")).toBeTruthy();
  expect(rows()).toHaveLength(15);
  fireEvent.click(screen.getByRole("button", { name: "Retry: a" }));
  await pass(0);
  expect(screen.queryByText("Could not load a sessions")).toBeNull();
  expect(rows()).toHaveLength(30);
});
