/*
 * Covers how folders and files get from a workspace to an editor, a web page or a tab. It checks
 * the planning of targets as plain data, then the stored editor preference with its asynchronous
 * first read, then the hook that calls the desktop bridge, and last the tabs in the layout store.
 * The toast and the check for the local daemon are replaced, while the preference and layout
 * stores are the real ones, shared within this file.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { collectAllPanes } from "@/session/workspace-layout/layout";
import { openPreferredWorkspacePreview, openPreferredWorkspaceTarget } from "./open-workspace-target";
import { planWorkspaceOpenTargets } from "./plan-workspace-open-targets";
import {
  createPreferredEditorStore,
  getPreferredEditorStore,
  resolvePreferredEditorId,
} from "./preferred-editor-store";
import { useOpenDirectoryInEditor } from "./use-open-directory-in-editor";

/**
 * The mock below is hoisted above this line, which works because its factory touches the toast
 * only when the hook is called.
 */
const toast = { error: vi.fn<(message: string) => void>() };
vi.mock("@/ui/overlays/toast", () => ({ useToast: () => toast }));
// Makes "here" the one server that counts as this machine.
vi.mock("@/host-runtime/desktop-daemon/use-local-daemon-server-id", () => ({
  useIsLocalDaemon: (serverId: string) => serverId === "here",
}));

const editor = { id: "vim", label: "Vim", kind: "editor" };
/**
 * The editor comes last, after a file manager and an entry without the expected fields, so finding
 * Vim shows that neither is taken for an editor.
 */
const listTargets = async () => [{ id: "files", label: "Files", kind: "file-manager" }, { odd: true }, editor];
const input = {
  workspaceDirectory: "/w",
  desktopTargets: [editor],
  canUseDesktopBridge: true,
  isLocalExecution: true,
  checkoutStatus: { isGit: true, remoteUrl: "git@github.com:a/b.git", currentBranch: "main" },
};
const tree = "https://github.com/a/b/tree/main";

// Each row gives a change to the input, the place an editor is told to open, and the web address;
// null means that no such target is offered. A line of 0 is left out of the place, and a file
// outside the workspace has no page of its own, so the branch's tree is offered instead.
test.each<[string, Partial<Parameters<typeof planWorkspaceOpenTargets>[0]>, object | null, string | null]>([
  ["the workspace", {}, { workspacePath: "/w" }, tree],
  [
    "the file on screen, at its line",
    { activeFile: { path: "a.ts", lineStart: 12 } },
    { workspacePath: "/w", filePath: "/w/a.ts", line: 12 },
    "https://github.com/a/b/blob/main/a.ts#L12",
  ],
  [
    "a file outside the workspace",
    { activeFile: { path: "/x/a.ts", lineStart: 0 } },
    { workspacePath: "/w", filePath: "/x/a.ts" },
    tree,
  ],
  ["a folder", { directoryPath: "src" }, { workspacePath: "/w/src" }, tree],
  ["a folder elsewhere", { directoryPath: "/x" }, null, tree],
  ["another machine's workspace", { isLocalExecution: false }, null, tree],
  ["no repository", { checkoutStatus: { ...input.checkoutStatus, isGit: false } }, { workspacePath: "/w" }, null],
])("%s is opened where it can be", (_, change, place, url) => {
  // The change replaces whole fields, which is why the row without a repository repeats the rest
  // of the checkout's status.
  const targets = planWorkspaceOpenTargets({ ...input, ...change });
  // The order counts too: the editor comes before the web page.
  expect(targets.map((target) => (target.source === "forge" ? target.url : target.openInput))).toEqual([
    ...(place ? [{ editorId: "vim", ...place }] : []),
    ...(url ? [url] : []),
  ]);
});

test("the preferred editor is known once it has been read, and what was chosen before that stands", async () => {
  // Undefined means not read yet, so no editor is named; null means no choice, and "c" is not on
  // offer, so both fall to the first, "a".
  expect([undefined, null, "b", "c"].map((preferred) => resolvePreferredEditorId(["a", "b"], preferred))).toEqual([
    null,
    "a",
    "b",
    "a",
  ]);
  const storage = createMemoryStore({ "@ruvak:preferred-editor": " vim " });
  // Gives a reader of a store's current value, creating a store on the same storage when none is
  // passed.
  const preferred =
    (store = createPreferredEditorStore(storage)) =>
    () =>
      store.getState().preferredEditorId;
  const read = preferred();
  // Reading the storage is asynchronous, so a new store cannot know the value yet. Later it
  // appears without the spaces around it.
  expect(read()).toBeUndefined();
  await vi.waitFor(() => expect(read()).toBe("vim"));
  // The choice is made without waiting for the stored "vim", which must not replace "emacs" in the
  // state or in the storage.
  const chosenEarly = createPreferredEditorStore(storage);
  await chosenEarly.getState().updatePreferredEditor("emacs");
  expect([preferred(chosenEarly)(), storage.entries.get("@ruvak:preferred-editor")]).toEqual(["emacs", "emacs"]);
});

test("a folder on this machine opens in the editor, and a failure is told", async () => {
  const openTarget = vi.fn<() => Promise<void>>().mockRejectedValue(new Error("Vim is not installed."));
  vi.stubGlobal("desktop", { platform: "linux", editor: { listTargets, openTarget } });
  // Clears the choice in the shared store, so Vim can only come from the targets listed by the
  // bridge.
  await getPreferredEditorStore().getState().updatePreferredEditor(null);
  const queryClient = new QueryClient();
  const show = (serverId: string) =>
    renderHook(() => useOpenDirectoryInEditor({ serverId, workspaceDirectory: "/w" }), {
      wrapper: ({ children }) => <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>,
    }).result;
  const here = show("here");
  // The targets arrive asynchronously, so the hook's result has to be waited for before it is
  // used.
  await vi.waitFor(() => expect(here.current?.targetName).toBe("Vim"));
  expect(show("elsewhere").current).toBeNull();
  here.current!.open("src");
  expect(openTarget).toHaveBeenCalledExactlyOnceWith({ editorId: "vim", workspacePath: "/w/src" });
  // The bridge's rejection must reach the person with its own message rather than end as an
  // unhandled promise.
  await vi.waitFor(() => expect(toast.error).toHaveBeenCalledWith("Vim is not installed."));
  vi.unstubAllGlobals();
});

test("a file has one tab, whatever lines are asked for and wherever files open", () => {
  const place = { serverId: "h", workspaceId: "w" };
  // All preferences are on, including the "chatFiles" that the source names, and still the tab
  // that is already open must win.
  const preferences = { explorerFiles: true, diffs: true, chatFiles: true, diffFiles: true, subagents: true };
  const { openTab, getWorkspaceLayout, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  const file = { kind: "file" as const, path: "a.ts" };
  const tabId = openTab({ workspaceKey: "h:w", target: file, intent: "reveal" });
  const opening = { ...place, workspaceKey: "h:w", isCompact: false, preferences, lastMainPaneId: "main" };
  for (const open of [openPreferredWorkspaceTarget, openPreferredWorkspacePreview])
    expect(open({ ...opening, source: "chatFiles", target: { ...file, lineStart: 5 } })).toBe(tabId);
  expect(collectAllPanes(getWorkspaceLayout("h:w").root)).toHaveLength(1);
  expect(getWorkspaceTabs("h:w").filter(({ target }) => target.kind === "file")).toHaveLength(1);
});
