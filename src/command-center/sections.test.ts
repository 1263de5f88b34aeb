/*
 * Checks the way from contributions to listed rows, and the search for workspaces, with plain data
 * and nothing drawn. Contributions go through grouping and projection together, so order, heights
 * and offsets are tested as the list gets them.
 */
import { expect, test } from "vitest";
import type { CommandCenterContribution } from "@/ui/commands/command-center-registry";
import { filterAndRankWorkspaces } from "./ranking";
import { buildContributionSections, moveActiveResultId, projectCommandCenterRows } from "./sections";

/**
 * The id is the title, so expected ids read as titles. `more` is spread last and replaces any
 * default.
 */
function action(title: string, more: Partial<CommandCenterContribution> = {}): CommandCenterContribution {
  const place = { group: "actions", groupRank: 0, rank: 0, keywords: [], visibility: "always" } as const;
  return { ...place, id: title, run() {}, presentation: { kind: "action", title, sectionTitle: "Actions" }, ...more };
}

const list = (contributions: CommandCenterContribution[], query: string) =>
  projectCommandCenterRows(buildContributionSections(contributions, query));

test("what a row shows counts for more than its keywords, and the best section comes first", () => {
  const contributions = [
    action("Add project", { keywords: ["repo"], visibility: "query" }),
    action("Clone a repository"),
    action("Repo", { group: "b", groupRank: 5 }),
  ];
  const ids = (query: string) => list(contributions, query).selectableResults.map(({ id }) => id);
  // "Repo" comes first despite its group rank of 5, as a section's best score counts before its
  // rank. "Add project" fits only by keyword.
  expect(ids("repo")).toEqual(["Repo", "Clone a repository", "Add project"]);
  // Blanks count as no query: what is visible only for a query drops out, and group rank decides.
  expect(ids("  ")).toEqual(["Clone a repository", "Repo"]);
});

test("every row knows where it begins, and the arrows go round", () => {
  const presentation = { kind: "action", title: "C", subtitle: "below" } as const;
  const { rows, offsets, selectableResults } = list(
    [action("A"), action("B"), action("C", { group: "b", presentation })],
    "",
  );
  // A titled head, two plain actions, a bare divider since C has no section title, and C with its
  // subtitle.
  expect(rows.map(({ height }) => height)).toEqual([32, 36, 36, 17, 56]);
  expect(offsets).toEqual([0, 32, 68, 104, 121]);
  const move = (from: string | null, direction: "next" | "previous") =>
    moveActiveResultId(from, selectableResults, direction);
  // With nothing active, next gives the first and previous the last.
  expect([move("C", "next"), move("A", "previous"), move(null, "next"), move(null, "previous")]).toEqual([
    "A",
    "C",
    "A",
    "C",
  ]);
});

// "12" also fits the title "12 ways", which comes after the rows meant by number. "pr-12" is no
// accepted form.
test.each([
  ["PR #12", ["fix", "more"]],
  ["mr!12", ["fix", "more"]],
  ["12", ["fix", "more", "12 ways"]],
  ["pr-12", []],
  ["way", ["12 ways"]],
])("workspaces are found by their change request: %s", (query, titles) => {
  const rows = [
    { title: "12 ways", subtitle: "" },
    { title: "fix", subtitle: "", changeRequestNumber: 12 },
    { title: "more", subtitle: "", changeRequestNumber: 12 },
  ];
  const found = filterAndRankWorkspaces(rows, query, (one, other) => one.title.localeCompare(other.title));
  expect(found.map(({ title }) => title)).toEqual(titles);
});
