/*
 * Runs the archiving helpers from the wording of the reasons, through the question to the user, to
 * the way on afterwards and the return of a workspace that could not be archived. The dialog and
 * the getter of the host store are mocked, while the session store and the marks of pending
 * archives are the real modules. The optimistic test therefore sets up its own session and follows
 * the workspace through that shared state.
 */
import { expect, test, vi } from "vitest";
import { confirmDialog } from "@/device/confirm-dialog";
import { clearWorkspaceArchivePending } from "@/replica/directory/workspace-archive-pending";
import { sessionStore } from "@/session/session-store";
import { createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import type { HostRuntimeStore } from "../store/host-runtime-store";
import { getHostRuntimeStore } from "../store/get-host-runtime-store";
import { archiveWorkspaceOptimistically } from "./archive-workspace";
import { buildWorktreeArchiveRiskReasons, confirmRiskyArchive, type WorktreeArchiveRisk } from "./archive-risk";
import { buildWorkspaceArchiveRedirectRoute } from "./leave-archived-workspace";

vi.mock("../store/get-host-runtime-store", () => ({ getHostRuntimeStore: vi.fn<() => HostRuntimeStore>() }));
vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: vi.fn<() => Promise<boolean>>() }));

const diff = (additions: number, deletions: number) => ({ additions, deletions });

// What the host says of isDirty outweighs the line counts: with false, nine added and nine deleted
// lines give no reason. With null the counts decide, so three added lines are a reason and zero of
// both are none.
test.each<[WorktreeArchiveRisk, string[]]>([
  [
    { isDirty: true, aheadOfOrigin: 2, diffStat: diff(12, 1) },
    ["Uncommitted changes (12 added lines, 1 deleted line)", "2 unpushed commits"],
  ],
  [{ isDirty: true, aheadOfOrigin: 1, diffStat: null }, ["Uncommitted changes", "1 unpushed commit"]],
  [{ isDirty: false, aheadOfOrigin: 0, diffStat: diff(9, 9) }, []],
  [{ isDirty: null, aheadOfOrigin: null, diffStat: diff(3, 0) }, ["Uncommitted changes (3 added lines)"]],
  [{ isDirty: null, aheadOfOrigin: null, diffStat: diff(0, 0) }, []],
])("%j may lose %j", (risk, reasons) => expect(buildWorktreeArchiveRiskReasons(risk)).toEqual(reasons));

test("whoever is at work in a workspace, or waits there, is a reason to ask", async () => {
  const ask = vi.mocked(confirmDialog).mockResolvedValue(false);
  const question = { workspaceName: "w", worktree: undefined };
  // Without a reason the answer is true and the dialog is not opened, so the list of its calls
  // below holds two entries for three questions.
  expect(await confirmRiskyArchive({ ...question, workingAgents: 0 })).toBe(true);
  expect(await confirmRiskyArchive({ ...question, workingAgents: 2 })).toBe(false);
  const worktree = { isDirty: true, aheadOfOrigin: 0, diffStat: null };
  // The link adds a line of its own after the reasons. The dot in the pattern matches no line
  // break, so the message must have exactly these two lines.
  await confirmRiskyArchive({ ...question, worktree, workingAgents: 0, link: "http://h/w" });
  expect(ask.mock.calls).toMatchObject([
    [{ message: "2 agents at work" }],
    [{ message: expect.stringMatching(/^Uncommitted changes\n.*history, or this address: http:\/\/h\/w$/) }],
  ]);
});

const workspace = {
  id: "w",
  projectId: "p",
  projectDisplayName: "Shop",
  projectRootPath: "/shop",
  workspaceDirectory: "/w",
};
/**
 * Only the directory holds "shop" in small letters, so the replace below changes dir to %2Fw and
 * leaves name=Shop alone.
 */
const next = "/new?serverId=h&dir=%2Fshop&name=Shop&projectId=p";

// An empty project root falls back to the workspace's own directory. With both empty, or with no
// workspace of that id, the route is the host's root.
test.each([
  [{}, next],
  [{ projectRootPath: "" }, next.replace("shop", "w")],
  [{ projectRootPath: "", workspaceDirectory: "" }, "/h/h"],
  [{ id: "other" }, "/h/h"],
])("from a workspace with %j on to %s", (change, route) => {
  const workspaces = [{ ...workspace, ...change }];
  // The spaces around the id are dropped before it is compared, so " w " finds the workspace "w".
  expect(buildWorkspaceArchiveRedirectRoute({ serverId: "h", archivedWorkspaceId: " w ", workspaces })).toBe(route);
});

test.each([
  ["comes back once", () => {}, 1],
  ["stays away if its host has removed it meanwhile", clearWorkspaceArchivePending, 0],
])("a workspace that two presses could not archive %s", async (_name, happen, returns) => {
  const { initializeSession, setWorkspaces } = sessionStore.getState();
  const place = { serverId: "h", workspaceId: "w" };
  initializeSession("h", null);
  setWorkspaces("h", new Map([["w", createWorkspace()]]));
  // Really empties the session's map, so that the second press finds no workspace, sets no mark
  // and has nothing to bring back.
  const removeWorkspaceSnapshot = () => setWorkspaces("h", new Map());
  const acceptWorkspaceSnapshots = vi.fn<HostRuntimeStore["acceptWorkspaceSnapshots"]>();
  const store: Partial<HostRuntimeStore> = { removeWorkspaceSnapshot, acceptWorkspaceSnapshots };
  vi.mocked(getHostRuntimeStore).mockReturnValue(store as HostRuntimeStore);
  const archiveWorkspace = async () => {
    // Runs while the mark of the first press is set. Clearing it here stands for the host's
    // removal, after which the failure must not restore the workspace.
    happen(place);
    throw new Error("Lost");
  };
  const press = () => archiveWorkspaceOptimistically({ client: { archiveWorkspace }, workspace: place });
  // The first press runs up to its await before the second starts, so the removal is already done
  // by then. Both still ask the host and both fail.
  const presses = await Promise.allSettled([press(), press()]);
  expect(presses.map(({ status }) => status)).toEqual(["rejected", "rejected"]);
  expect(acceptWorkspaceSnapshots).toHaveBeenCalledTimes(returns);
});
