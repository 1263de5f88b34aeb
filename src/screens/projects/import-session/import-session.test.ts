/*
 * Checks the pure functions behind the sheet without drawing anything: merging and paging of
 * lists, provider errors, the text for an empty list, folder names and the workspace an import
 * goes to. Small builders make sessions and lists with just the fields that these functions read.
 * The tables start from a base object and change a field or two, so that each case shows what one
 * condition does.
 */
import { expect, test } from "vitest";
import type { RecentProviderSessionDescriptor } from "@/protocol/agent-records";
import {
  aggregateSessionEntries,
  collectProviderErrorRows,
  hasMoreSessions,
  nextPageLimit,
  requiresImportSessionsHostUpgrade,
  type SessionList,
} from "./session-lists";
import { formatDirectoryLabel, resolveDirectoryLabel, resolveImportTarget } from "./session-places";
import { ALL_FILTER_VALUE, computeEmptyState, getPromptPreview, getSessionTitle } from "./session-texts";

/**
 * The cast covers the fields left out, so a function that starts to read another one finds it
 * undefined here.
 */
const session = (providerId: string, handle: string, lastActivityAt: string) =>
  ({ providerId, providerHandleId: handle, lastActivityAt }) as RecentProviderSessionDescriptor;

/**
 * `state` is spread last and can replace `data` as well, which is how a list without an answer is
 * made.
 */
function listOf(entries: RecentProviderSessionDescriptor[], state: Partial<SessionList> = {}): SessionList {
  const settled = { isPlaceholderData: false, isPending: false, isError: false, isFetching: false };
  return { data: { requestId: "", entries }, ...settled, ...state };
}
/**
 * For tests where the number of entries matters: the handles differ, but the times are empty.
 */
const withSessions = (count: number, state?: Partial<SessionList>) =>
  listOf(
    Array.from({ length: count }, (_, index) => session("p", `${index}`, "")),
    state,
  );

// "a late" is 23:00 UTC on the first of January, an hour before "b last", although its text would
// sort after it. The two called "same" are at one instant, so the stable sort keeps the order of
// the lists. The second "a late" is dropped despite its later time, because the first one found
// stays.
test("sessions of all providers make one list: each once, by time however that is written, else in their order", () => {
  const lists = [
    listOf([session("a", "late", "2026-01-02T01:00:00+02:00"), session("a", "same", "2026-01-01T00:00:00Z")]),
    listOf([], { data: undefined }),
    listOf([session("b", "same", "2026-01-01T00:00:00.000Z"), session("b", "last", "2026-01-02T00:00:00Z")]),
    listOf([session("a", "late", "2030-01-01T00:00:00Z")]),
  ];
  const handles = aggregateSessionEntries(lists).map((entry) => `${entry.providerId} ${entry.providerHandleId}`);
  expect(handles).toEqual(["b last", "a late", "a same", "b same"]);
});

test("there is more to load while a provider may have more than it was asked for", () => {
  // A limit between two steps, such as 20, goes to the next larger one. From 200 on there is none,
  // and the limit is returned unchanged.
  expect([0, 15, 20, 45, 90, 200, 250].map(nextPageLimit)).toEqual([15, 45, 45, 90, 200, 200, 250]);
  expect(hasMoreSessions([withSessions(3), withSessions(15)], 15)).toBe(true);
  expect(hasMoreSessions([withSessions(3), withSessions(14)], 15)).toBe(false);
  // Rows of the previous answer cannot fill a limit of 45 that was just asked for, so a single one
  // is enough to keep the button while the new answer is on its way.
  expect(hasMoreSessions([withSessions(1, { isPlaceholderData: true })], 45)).toBe(true);
  // The list is full, but no larger limit is left to ask for.
  expect(hasMoreSessions([withSessions(200)], 200)).toBe(false);
});

test("a provider is named that failed, or whose host could not read all", () => {
  // This list has loaded and still carries an error from its host, so it must be named although
  // `isError` is false.
  const partly = withSessions(1);
  partly.data!.providerErrors = [{ provider: "partly", message: "" }];
  const lists = [withSessions(1), withSessions(0, { isError: true }), partly];
  // Names and lists are matched by position. "failed" has no label in the map and goes by its id.
  const rows = collectProviderErrorRows(["fine", "failed", "partly"], lists, new Map([["partly", "Partly"]]));
  expect(rows).toEqual([
    { provider: "failed", label: "failed" },
    { provider: "partly", label: "Partly" },
  ]);
  expect(collectProviderErrorRows(null, lists, new Map())).toEqual([]);
});

test("only a sheet for a workspace needs a host that can import into one", () => {
  const host = { supportsSnapshot: true, supportsWorkspaceTarget: false };
  // An empty id counts as no workspace, so the missing support does not matter.
  expect(requiresImportSessionsHostUpgrade({ ...host, workspaceId: "" })).toBe(false);
  expect(requiresImportSessionsHostUpgrade({ ...host, workspaceId: "w" })).toBe(true);
});

/**
 * Everything is settled and nothing was found, the one state in which a text is due. The cases
 * below depart from here.
 */
const nothing = {
  isLoadingSessions: false,
  allQueriesErrored: false,
  isQueryingProviders: true,
  allQueriesSettled: true,
  selectedProvider: ALL_FILTER_VALUE,
  hasQuery: false,
  aggregatedCount: 0,
  visibleCount: 0,
  totalAlreadyImportedCount: 0,
  providerLabelById: new Map([["claude", "Claude"]]),
};
// Where several reasons hold, the order decides: a search is blamed before sessions that are
// already imported. The filter is blamed when other providers do have sessions (two in all, none
// visible); with none anywhere the general text is used. An empty title stands for showing no
// empty state.
test.each([
  [{}, "No recent sessions to import."],
  [{ totalAlreadyImportedCount: 4 }, "All recent sessions are already imported."],
  [{ totalAlreadyImportedCount: 4, hasQuery: true }, "No sessions match your search."],
  [{ selectedProvider: "claude", aggregatedCount: 2 }, "No Claude sessions found."],
  [{ selectedProvider: "claude" }, "No recent sessions to import."],
  [{ allQueriesErrored: true }, ""],
  [{ isLoadingSessions: true }, ""],
  [{ visibleCount: 1 }, ""],
])("with %o the list is empty because: %s", (change, emptyStateTitle) => {
  const shown = { showEmptyState: emptyStateTitle !== "", emptyStateTitle };
  expect(computeEmptyState({ ...nothing, ...change })).toEqual(shown);
});

test.each([
  ["/srv/shop/packages/api/src/", "api · src"],
  ["/srv/shop/", "shop"],
  ["/srv/shopping", "/srv/shopping"],
  ["/tmp/scratch/", "/tmp/scratch"],
  ["/", "/"],
])("the folder %s is called %s", (path, label) => {
  // The first path lies in both "shop" and "api", and the longer root wins, 22 characters against
  // 9; what follows it is "src". "/srv/shopping" merely begins like "/srv/shop" without the slash
  // after it, so it keeps its path. The empty root is passed over and claims no folder.
  const projects = [
    { rootPath: "/srv/shop/", name: "shop" },
    { rootPath: "/srv/shop/packages/api", name: "api" },
    { rootPath: "", name: "none" },
  ];
  expect(formatDirectoryLabel(resolveDirectoryLabel(path, projects))).toBe(label);
});

test.each([
  [{ entryCwd: "/w", isScopedListing: false }, "w"],
  [{ entryCwd: "/w/sub", isScopedListing: false }, undefined],
  [{ entryCwd: "/w/sub", isScopedListing: true }, "w"],
  [{ entryCwd: "/w", isScopedListing: false, workspaceId: undefined }, undefined],
])("%o goes into the workspace %s", (change, workspaceId) => {
  // The workspace's folder is written "/w/" and still equals "/w", since both lose their closing
  // slash first. "/w/sub" is not equal, so it needs the scoped listing to belong there. `change`
  // comes last so that it can also take the id away.
  const target = resolveImportTarget({ workspaceCwd: "/w/", workspaceId: "w", ...change });
  expect(target).toEqual({ ...(workspaceId && { workspaceId }), crossWorkspace: !workspaceId });
});

test("a session without a title goes by what was asked in it", () => {
  // A title of blanks counts as none, an empty last prompt gives way to the first, and the text
  // found is trimmed.
  const texts = { title: " ", firstPromptPreview: " Why? ", lastPromptPreview: "" };
  expect([getSessionTitle(texts), getPromptPreview(texts)]).toEqual(["Why?", "Why?"]);
  const none = { title: null, firstPromptPreview: null, lastPromptPreview: null };
  expect([getSessionTitle(none), getPromptPreview(none)]).toEqual(["Untitled session", "No prompt preview"]);
});
