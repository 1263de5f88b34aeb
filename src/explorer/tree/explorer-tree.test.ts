/*
 * Checks the order and hiding of rows, and which folders are open after a start, a restore, a
 * toggle and a refresh. Listings are built from plain paths, and `listDirectory` answers in the
 * host's place. The panel store runs over a store in memory and keeps its state, so the steps of
 * the last test build on each other and must stay in order.
 */
import { expect, test, vi } from "vitest";
import type { FileExplorerActions } from "@/panels/workspace-files/file-explorer-actions";
import type { FileExplorerDirectory } from "@/protocol/file-messages";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import {
  initializeExplorer,
  reconcileRestoredExpandedPaths,
  refreshExplorerDirectories,
  restoreExpandedDirectories,
  toggleDirectory,
} from "./expanded-directories";
import { flattenExplorerTree, isHiddenExplorerPath, sortExplorerEntries } from "./explorer-tree";

// Vitest lifts this call above the imports, so the panel store already gets the memory store when
// it loads. The fake is imported inside the factory because the imports at the top have not run by
// then.
vi.mock("@/device/key-value-store", async () => {
  const { createMemoryStore } = await import("../../../tests/fakes/memory-store");
  return { keyValueStore: createMemoryStore() };
});

/** Paths that end with a slash are folders. */
function listingsOf(...paths: string[]): Map<string, FileExplorerDirectory> {
  const directories = new Map([[".", { path: ".", entries: [] as FileExplorerDirectory["entries"] }]]);
  for (const [index, given] of paths.entries()) {
    const path = given.replace(/\/$/, "");
    // "src/" loses its slash and so differs from what was given, which makes it a folder; "a.ts"
    // stays the same and is a file.
    const kind = given === path ? "file" : "directory";
    if (kind === "directory") directories.set(path, { path, entries: [] });
    const end = path.lastIndexOf("/");
    // Each path is a second newer than the one before it, and the size is the length of the path,
    // so the sort orders can be told apart.
    const modifiedAt = new Date(index * 1000).toISOString();
    const entry = { name: path.slice(end + 1), path, kind, size: path.length, modifiedAt } as const;
    // A folder must be named before what is in it: without its listing there is nothing to push
    // to, and this throws.
    directories.get(end < 0 ? "." : path.slice(0, end))!.entries.push(entry);
  }
  return directories;
}

const directories = listingsOf(
  "b.ts",
  "a.ts",
  ".git/",
  ".git/HEAD",
  "src/",
  "src/ui/",
  "src/ui/row.ts",
  "src/x.ts",
  "docs/",
);
/**
 * An unknown path gives null, which the code under test takes for a failed listing.
 */
const listDirectory = vi.fn<FileExplorerActions["requestDirectoryListing"]>(
  async (path = ".") => directories.get(path) ?? null,
);
/**
 * Empties the record of calls as it reads it, so each check sees only the calls since the last.
 */
const asked = () => listDirectory.mock.calls.splice(0).map(([path]) => path);

/**
 * Writes a dash for each level of depth: row.ts in src/ui is at depth 2 and reads "--row.ts".
 */
const show = (showHiddenFiles: boolean, ...open: string[]) =>
  flattenExplorerTree({ directories, expandedPaths: new Set(open), sortOption: "name", showHiddenFiles }).map(
    ({ entry, depth }) => "-".repeat(depth) + entry.name,
  );

test("folders stand before files, open ones with what is in them, and hidden ones hide all of it", () => {
  expect(show(false, ".git", "src", "src/ui")).toEqual(["docs", "src", "-ui", "--row.ts", "-x.ts", "a.ts", "b.ts"]);
  // src/ui is in the open set, but src is not, so nothing below src shows.
  expect(show(true, ".git", "src/ui")).toEqual([".git", "-HEAD", "docs", "src", "a.ts", "b.ts"]);
  expect([".", "src/.cache/x", "../a"].map(isHiddenExplorerPath)).toEqual([false, true, false]);
});

// By size, b.ts and a.ts tie at four characters and keep the listing's order, b.ts first. By
// modified, a.ts comes first because it was listed later and is newer.
test.each([
  ["name", ["docs", "src", "a.ts", "b.ts"]],
  ["modified", ["docs", "src", "a.ts", "b.ts"]],
  ["size", ["docs", "src", "b.ts", "a.ts"]],
] as const)("by %s", (sortOption, names) => {
  const entries = directories.get(".")!.entries.filter(({ name }) => name !== ".git");
  expect(sortExplorerEntries(entries, sortOption).map(({ name }) => name)).toEqual(names);
});

test("a folder is opened again only where all above it are open and there, and none too deep", async () => {
  const deep = ["a", "a/b", "a/b/c", "a/b/c/d", "a/b/c/d/e", "a/b/c/d/e/f"];
  const listings = listingsOf(...deep.map((path) => `${path}/`), "x/", "x/y/");
  const restored = await restoreExpandedDirectories({
    rootDirectory: listings.get(".")!,
    persistedExpandedPaths: new Set([...deep, "x/y", "gone"]),
    showHiddenFiles: true,
    requestDirectoryListing: async (path) => listings.get(path) ?? null,
  });
  // The fifth level is the last to be restored, so a/b/c/d/e/f stays closed. x/y is dropped
  // because x was not open, and "gone" because no listing has it.
  expect(restored).toEqual([".", ...deep.slice(0, 5)]);
});

test("what the person opens and closes during a restore wins", () => {
  const paths = reconcileRestoredExpandedPaths({
    persistedExpandedPaths: new Set([".", "a", "b", "gone"]),
    currentExpandedPaths: new Set([".", "b", "gone", "z"]),
    restoredExpandedPaths: [".", "a", "b"],
  });
  // a was open before and is not now, so it was closed meanwhile and stays closed; z was opened
  // meanwhile and stays. "gone" was left alone but not restored, so it goes.
  expect(paths).toEqual([".", "b", "z"]);
});

const readOpen = () => getPanelStore().getState().expandedPathsByWorkspace["w"];

test("the tree starts once, after a failure again, and keeps hidden folders open for later", async () => {
  const { setExpandedPathsForWorkspace, toggleExplorerShowHiddenFiles } = getPanelStore().getState();
  const persisted = [".", ".git", "src", "gone"];
  setExpandedPathsForWorkspace("w", persisted);
  // Spreading `start` copies the reference to the ref, so all the starts below share one flag.
  const start = {
    hasWorkspaceScope: true,
    hasInitializedRef: { current: false },
    workspaceStateKey: "w",
    persistedExpandedPaths: new Set(persisted),
    showHiddenFiles: false,
    requestDirectoryListing: listDirectory,
    isHostOnline: () => true,
    setExpandedPathsForWorkspace,
  };
  // The root itself cannot be listed: the start does not count and the open folders stay as
  // stored.
  listDirectory.mockResolvedValueOnce(null);
  await initializeExplorer(start);
  expect([start.hasInitializedRef.current, readOpen()]).toEqual([false, persisted]);
  // The line is lost after the root has come: no folder is closed for that.
  listDirectory.mockResolvedValueOnce(directories.get(".")!).mockResolvedValueOnce(null);
  await initializeExplorer({ ...start, isHostOnline: () => false });
  // The first "." is from the failed start above, the other two calls from this one. .git is
  // hidden and "gone" is not in the root's listing, so neither is asked for.
  expect([asked(), start.hasInitializedRef.current, readOpen()]).toEqual([[".", ".", "src"], false, persisted]);
  // The second of these two calls finds the flag set and asks for nothing.
  await initializeExplorer(start);
  await initializeExplorer(start);
  // A folder that was open and cannot be listed any more does not cost the tree.
  expect(listDirectory.mock.lastCall).toEqual(["src", expect.objectContaining({ isBackground: true })]);
  expect(asked()).toEqual([".", "src"]);
  // "gone" is dropped now that the root has been listed without it, while .git stays open though
  // it is hidden.
  expect(readOpen()).toEqual([".", "src", ".git"]);

  const toggle = (path: string, expandedPaths: string[], known = directories) =>
    toggleDirectory({ ...start, entry: { path }, expandedPaths: new Set(expandedPaths), directories: known });
  toggle("src", ["src"]);
  toggle("docs", []);
  toggle("src", [], new Map());
  // Closing src asks for nothing, and docs has a listing already; only src with an empty map is
  // asked for. It was closed and opened again, so it now stands last.
  expect([readOpen(), asked()]).toEqual([[".", ".git", "docs", "src"], ["src"]]);

  toggleExplorerShowHiddenFiles();
  await refreshExplorerDirectories({ ...start, expandedPaths: new Set(readOpen()) });
  // The root is listed in the foreground, the open folders after it in the background.
  expect(listDirectory.mock.calls).toEqual([
    [".", expect.not.objectContaining({ isBackground: true })],
    ["docs", expect.objectContaining({ isBackground: true })],
    ["src", expect.objectContaining({ isBackground: true })],
  ]);
});
