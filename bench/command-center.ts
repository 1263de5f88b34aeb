/*
 * Times a search in the command center: workspaces are filtered and ranked, then projected to rows
 * as one section. The figure is the time for 4000 over that for 1000, where even growth gives
 * about 4 and quadratic growth about 16.
 */
import { filterAndRankWorkspaces } from "@/command-center/ranking";
import type { WorkspaceResult } from "@/command-center/results";
import { PINNED_SECTION_BAND, projectCommandCenterRows } from "@/command-center/sections";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

/**
 * It never gives 0, which does no harm here: no two titles are the same.
 */
const compare = (one: WorkspaceResult, other: WorkspaceResult) => (one.title < other.title ? -1 : 1);

/** From a typed letter to the rows of the list. */
function timeToFind(count: number): number {
  const workspaces = Array.from({ length: count }, (_, n): WorkspaceResult => ({
    kind: "workspace",
    id: `workspace:host:${n}`,
    title: `Workspace ${n}`,
    subtitle: `project ${n % 10} · branch-${n}`,
    changeRequestNumber: n,
    run() {},
  }));
  return timeOf(() => {
    const results = filterAndRankWorkspaces(workspaces, "work 1", compare);
    projectCommandCenterRows([{ id: "workspaces", band: PINNED_SECTION_BAND, rank: 2, results }]);
  }, 1);
}

export const rows: Row[] = [
  {
    name: "a letter in the command center with 4000 workspaces over 1000",
    figure: timeToFind(4000) / timeToFind(1000),
    bound: 6,
  },
];
