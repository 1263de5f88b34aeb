/*
 * Checks how files of a workspace are located, decoded, listed, changed and added to a chat. The
 * explorer tests run the real actions and session store against a mocked client, whose listings
 * are answered by hand, so that a test decides in which order the answers arrive. A new session
 * before each test keeps their listings apart. The other tests call plain functions or, for
 * dragging, render a small row and send it DOM events.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { View } from "react-native";
import { beforeEach, expect, test, vi } from "vitest";
import { createDeferred, type Deferred } from "@/base/deferred";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError } from "@/client/errors";
import type { FileExplorerDirectory } from "@/protocol/file-messages";
import { parseWorkspaceFileDragPayload } from "@/session/workspace-file-drag";
import { sessionStore } from "@/session/session-store";
import type { WorkspaceLayout } from "@/session/workspace-layout/layout";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { createPaneNode, createGroupNode } from "@/session/workspace-layout/layout-tree";
import { getPanelStore } from "../panel-state/panel-store";
import { explorerFileFromReadResult } from "./explorer-file";
import { buildAbsoluteExplorerPath, parentExplorerPath } from "./explorer-paths";
import { createFileExplorerActions } from "./file-explorer-actions";
import { resolveFocusedChatTarget } from "./focused-chat-target";
import { useWorkspaceFileDragSource } from "./use-workspace-file-drag-source";

// The root alone decides the separator: a backslash in it joins the names by backslashes, while
// one inside an entry's name is kept as part of that name. Spaces and line breaks survive as well,
// and doubled slashes collapse.
test.each([
  ["/home/u/proj/", "src//a.txt", "/home/u/proj/src/a.txt"],
  [String.raw`C:\w`, "src/a.txt", String.raw`C:\w\src\a.txt`],
  ["/home/u", ".", "/home/u"],
  ["/home/u", "/etc/hosts", "/etc/hosts"],
  ["/home/u ", " a\\b\n/c ", "/home/u / a\\b\n/c "],
  ["/", "a.txt", "a.txt"],
])("in %s the entry %s lies at %s", (workspaceRoot, entryPath, path) => {
  expect(buildAbsoluteExplorerPath({ workspaceRoot, entryPath })).toBe(path);
});

test("the entries of the root have it as their parent", () => {
  // The last slash is at 3, -1 and 0 here; only a position above 0 leaves a directory to cut out,
  // so the other two give ".".
  expect(["a/b/c.txt", "c.txt", "/c.txt"].map(parentExplorerPath)).toEqual(["a/b", ".", "."]);
});

// In the second case 0xe4 opens a sequence that never continues, so strict UTF-8 decoding throws
// and the bytes are read one by one. In the third, 0x93 is looked up at 0x93 - 0x80 = 19 in the
// table, while 0x81 stays its own code point.
test.each([
  ["a text after a byte order mark", [0xef, 0xbb, 0xbf, 0x68, 0x69], { content: "hi", hasBom: true }],
  ["a text of another encoding", [0x68, 0xe4], { content: "hä", isMalformed: true }],
  ["a text of an older Windows", [0x80, 0x93, 0x81], { content: "€“\u0081", isMalformed: true }],
])("%s is read as what it is", (_, bytes, expected) => {
  const read = { path: "a", kind: "text" as const, size: 1, modifiedAt: "", mime: "text/plain" };
  const file = explorerFileFromReadResult({ ...read, bytes: Uint8Array.from(bytes) });
  // The defaults come before the expected values, so a flag that a case does not name must be
  // false.
  expect(file).toMatchObject({ encoding: "utf-8", hasBom: false, isMalformed: false, ...expected });
});

/**
 * A name with a dot becomes a file and one without becomes a directory. Entries of "." have their
 * bare name as path, without a leading "./".
 */
const folder = (path: string, ...names: string[]): FileExplorerDirectory => ({
  path,
  entries: names.map((name) => ({
    name,
    path: path === "." ? name : `${path}/${name}`,
    kind: name.includes(".") ? "file" : "directory",
    size: 0,
    modifiedAt: "",
  })),
});

/**
 * In the order of the requests. A listing is requested before the action first waits, so its
 * answer can be settled right after the call, unless something else has to happen beforehand.
 */
const answers: Deferred<FileExplorerDirectory>[] = [];
const listDirectory = vi.fn<(cwd: string, path: string) => Promise<FileExplorerDirectory>>(() => {
  const answer = createDeferred<FileExplorerDirectory>();
  answers.push(answer);
  return answer.promise;
});
const deleteFileEntry = vi.fn<() => Promise<object>>(async () => ({ success: true, error: null }));

const createFileEntry = vi.fn<() => Promise<object>>();

/**
 * The spaces around the id do not reach the key: the state is read under "workspace:w" below.
 */
const explorer = createFileExplorerActions({ serverId: "host", workspaceId: " w ", workspaceRoot: "/w" });
const readState = () => sessionStore.getState().sessions.get("host")!.fileExplorer.get("workspace:w")!;
const shownNames = () =>
  readState()
    .directories.get(".")
    ?.entries.map(({ name }) => name);

beforeEach(() => {
  // Emptied in place, because the mock holds on to this very array.
  answers.length = 0;
  listDirectory.mockClear();
  const { clearSession, initializeSession } = sessionStore.getState();
  clearSession("host");
  initializeSession("host", {
    isConnected: true,
    listDirectory,
    deleteFileEntry,
    createFileEntry,
  } as unknown as DaemonClient);
});

test("an answer that a later one has overtaken reaches its caller alone", async () => {
  // The second answer also drops the pending entry of the first request for that path. When the
  // first answer comes, its entry is no longer found and the state stays as it is, but the caller
  // still gets the listing.
  const [slow, quick] = [explorer.requestDirectoryListing(), explorer.requestDirectoryListing()];
  answers[1]!.resolve(folder(".", "old.txt", "new.txt"));
  await quick;
  answers[0]!.resolve(folder(".", "old.txt"));
  expect(await slow).toEqual(folder(".", "old.txt"));
  expect(shownNames()).toEqual(["old.txt", "new.txt"]);
  expect(readState()).toMatchObject({ pendingListings: [], history: ["."] });
});

test("a failure is the tree's error, unless it was asked for in the background", async () => {
  const failed = explorer.requestDirectoryListing("gone", { isBackground: true, setCurrentPath: false });
  answers[0]!.reject(new Error("No such folder"));
  expect(await failed).toBeNull();
  expect(readState()).toMatchObject({ lastError: null, currentPath: "." });
  // The visit is recorded before the host answers, so "gone" is the current path and part of the
  // history although its listing fails.
  const shown = explorer.requestDirectoryListing("gone");
  answers[1]!.reject(new Error("No such folder"));
  await shown;
  expect(readState()).toMatchObject({ lastError: "No such folder", currentPath: "gone", history: [".", "gone"] });

  // Other actions for the same workspace share its state. Without a client a listing fails with an
  // error in that state, whereas a change resolves to null before anything is sent.
  const elsewhere = createFileExplorerActions({ serverId: "host", workspaceRoot: "/w", workspaceId: "w" });
  sessionStore.getState().updateSessionClient("host", null);
  await elsewhere.requestDirectoryListing();
  expect(readState()).toMatchObject({ lastError: "Host is not connected", pendingListings: [] });
  expect(await elsewhere.createEntry({ parentPath: ".", name: "a", kind: "file" })).toBeNull();
});

test("a change whose answer is lost shows if it was made", async () => {
  // A plain error is not a lost connection, so it is thrown on without waiting for the listing.
  // The listing still goes out in the background, which is why its effect has to be polled for.
  deleteFileEntry.mockRejectedValueOnce(new Error("The line is gone"));
  await expect(explorer.deleteEntry("old.txt")).rejects.toThrow("The line is gone");
  answers[0]!.resolve(folder(".", "new.txt"));
  await vi.waitFor(() => expect(shownNames()).toEqual(["new.txt"]));
});

// Only "new.txt" counts as made: it was unknown before the request and is listed after it.
// "old.txt" was there already, so finding it proves nothing, and "other.txt" is not there at all;
// both pass the error on.
test.each([
  ["new.txt", ["new.txt"]],
  ["old.txt", undefined],
  ["other.txt", undefined],
])("a new file %s whose answer is lost is the one that is there now", async (name, made) => {
  const listed = explorer.requestDirectoryListing();
  answers[0]!.resolve(folder(".", "old.txt"));
  await listed;
  createFileEntry.mockRejectedValueOnce(new DaemonConnectionError("Gone"));
  const created = explorer.createEntry({ parentPath: ".", name, kind: "file" }).then(
    (answer) => answer && [answer.path],
    () => undefined,
  );
  // The second listing is requested only after the creation has failed and the host is found
  // online.
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  answers[1]!.resolve(folder(".", "old.txt", "new.txt"));
  expect(await created).toEqual(made);
});

test("a deleted folder takes its listings and open folders along", async () => {
  const { setExpandedPathsForWorkspace } = getPanelStore().getState();
  setExpandedPathsForWorkspace("workspace:w", [".", "src", "src/ui", "srcs"]);
  // Parents come first, and each listing is stored before the next is requested. "srcs" is there
  // to show that a shared beginning of the name does not make a path part of "src".
  for (const listing of [folder(".", "src", "srcs"), folder("src", "ui"), folder("src/ui", "a.ts")]) {
    const listed = explorer.requestDirectoryListing(listing.path, { setCurrentPath: false });
    answers.at(-1)!.resolve(listing);
    await listed;
  }
  const deleted = explorer.deleteEntry("src");
  // The deletion waits for this listing of the parent, so awaiting it before the answer is given
  // would never end. The missing "src" in the answer removes the listings of "src" and "src/ui".
  await vi.waitFor(() => expect(answers).toHaveLength(4));
  answers[3]!.resolve(folder(".", "srcs"));
  await deleted;
  expect([...readState().directories.keys()]).toEqual(["."]);
  expect(getPanelStore().getState().expandedPathsByWorkspace["workspace:w"]).toEqual([".", "srcs"]);
});

const tab = (tabId: string, target: WorkspaceTabTarget) => ({ tabId, target, createdAt: 0 });

interface Focus extends Pick<WorkspaceLayout, "focusedPaneId" | "parentTabIdByTabId"> {
  isChatHidden?: boolean;
}

// The file's pane is in use in the last two cases. With a parent tab known, the chat is found even
// in a hidden pane; without one, the panes are searched in order, and the hidden chat, though
// first, is passed over for the draft.
test.each<[string, Focus, string]>([
  ["the chat in use", { focusedPaneId: "chat" }, "agent:host:a"],
  [
    "the chat that the file was opened from, though it is out of sight",
    { focusedPaneId: "file", parentTabIdByTabId: { file: "agent" }, isChatHidden: true },
    "agent:host:a",
  ],
  ["a draft in another pane", { focusedPaneId: "file", isChatHidden: true }, "draft:host:d"],
])("a file is added to %s", (_, { isChatHidden = false, ...layout }, draftKey) => {
  const chat = [tab("agent", { kind: "agent", agentId: "a" })];
  const root = createGroupNode({
    id: "group",
    direction: "horizontal",
    sizes: [],
    children: [
      createPaneNode({ id: "chat", tabs: chat, focusedTabId: "agent", ...(isChatHidden && { hidden: true }) }),
      createPaneNode({ id: "file", tabs: [tab("file", { kind: "file", path: "a.ts" })], focusedTabId: "file" }),
      createPaneNode({ id: "draft", tabs: [tab("draft", { kind: "draft", draftId: "d" })], focusedTabId: "draft" }),
    ],
  });
  expect(resolveFocusedChatTarget({ serverId: "host", layout: { root, ...layout } })?.draftKey).toBe(draftKey);
});

function Row({ isDeleted }: { isDeleted: boolean }) {
  const source = useWorkspaceFileDragSource({
    enabled: true,
    disabled: isDeleted,
    serverId: "host",
    workspaceId: "w",
    path: "src/a.ts",
  });
  return <View ref={source} testID="row" />;
}

test("a row is dragged as the file that a composer takes, for as long as the file is there", () => {
  const setData = vi.fn<(type: string, text: string) => void>();
  const { rerender } = render(<Row isDeleted={false} />);
  const row = screen.getByTestId("row");
  // A plain event with a data transfer that has just the one method the handler calls.
  const drag = () => fireEvent(row, Object.assign(new Event("dragstart"), { dataTransfer: { setData } }));
  drag();
  expect(row.draggable).toBe(true);
  expect(parseWorkspaceFileDragPayload(setData.mock.calls[0]![1])).toMatchObject({
    serverId: "host",
    workspaceId: "w",
    attachment: { path: "src/a.ts", selection: { kind: "whole_file" } },
  });
  // The changed flag makes the effect clean up: the listener goes, and the second drag adds no
  // call to the first.
  rerender(<Row isDeleted />);
  drag();
  expect(row.draggable).toBe(false);
  expect(setData).toHaveBeenCalledOnce();
});
