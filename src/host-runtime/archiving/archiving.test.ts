import { expect, test } from "vitest";
import { buildWorktreeArchiveRiskReasons, type WorktreeArchiveRisk } from "./archive-risk";
import { buildWorkspaceArchiveRedirectRoute } from "./leave-archived-workspace";

const diff = (additions: number, deletions: number) => ({ additions, deletions });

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

const workspace = {
  id: "w",
  projectId: "p",
  projectDisplayName: "Shop",
  projectRootPath: "/shop",
  workspaceDirectory: "/w",
};
const next = "/new?serverId=h&dir=%2Fshop&name=Shop&projectId=p";

test.each([
  [{}, next],
  [{ projectRootPath: "" }, next.replace("shop", "w")],
  [{ projectRootPath: "", workspaceDirectory: "" }, "/h/h"],
  [{ id: "other" }, "/h/h"],
])("from a workspace with %j on to %s", (change, route) => {
  const workspaces = [{ ...workspace, ...change }];
  expect(buildWorkspaceArchiveRedirectRoute({ serverId: "h", archivedWorkspaceId: " w ", workspaces })).toBe(route);
});
