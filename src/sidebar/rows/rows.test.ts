/*
 * Checks the pure choices behind a row: what stands at its end, what its second line lists and
 * which service it names. Results are flattened into short strings, so that each case is one line
 * and order is checked along with presence.
 */
import { expect, test } from "vitest";
import { DEFAULT_SIDEBAR_ROW_ITEMS } from "@/ui/settings/sidebar-row-items";
import { selectMetaRowItems } from "./meta-row-items";
import { selectWorkspaceServiceSummary } from "./service-summary";
import { resolveTrailingActionVisibility } from "./trailing-visibility";

// Each state overrides the resting row below. The expected words are the presentation, then "menu"
// and "scrim" where those are shown.
test.each([
  ["a mouse away", {}, "visible"],
  ["a mouse over it", { isHovered: true }, "visible menu scrim"],
  ["a finger", { isTouchPlatform: true }, "absent menu"],
  ["a number", { isHovered: true, showShortcut: true }, "hidden"],
  ["a mouse over nothing", { isHovered: true, hasContent: false }, "absent menu scrim"],
])("the end of a row with %s", (_, state, expected) => {
  const rest = { hasContent: true, isHovered: false, isTouchPlatform: false, showShortcut: false };
  const { trailingPresentation, showKebab, showScrim } = resolveTrailingActionVisibility({ ...rest, ...state });
  expect([trailingPresentation, showKebab && "menu", showScrim && "scrim"].filter(Boolean).join(" ")).toBe(expected);
});

/**
 * Branch and project are filled in, so their absence from the first expected line comes from the
 * default settings and not from missing data.
 */
const known = {
  currentBranch: "main",
  projectName: "supper",
  hasHostBadge: true,
  prHint: { checks: [{ status: "success" }], state: "open", forge: "github", number: 1, url: "https://x" } as never,
  serviceSummary: { name: "web", isUnhealthy: false },
  labels: [{ name: "Urgent", color: "red" as const }],
  visible: DEFAULT_SIDEBAR_ROW_ITEMS,
  checksDisplay: "iconAndText" as const,
};
/**
 * The host entry has no effect on the selection, which goes by hasHostBadge; that is why the cases
 * below switch that off as well.
 */
const nothing = { branch: false, project: false, host: false, changeRequest: false, services: false, labels: false };

test.each([
  [{}, "host changeRequest checks services labels"],
  // The checks have a setting of their own.
  [{ visible: nothing, hasHostBadge: false }, "checks"],
  [{ checksDisplay: "none" as const, visible: { ...nothing, branch: true }, hasHostBadge: false }, "branch"],
])("a row's second line shows what was asked for: %j", (wish, expected) => {
  const kinds = selectMetaRowItems({ ...known, ...wish }).map(({ kind }) => kind);
  expect(kinds.join(" ")).toBe(expected);
});

/**
 * By default a running service, so a case names only what differs.
 */
const service = (scriptName: string, health: string | null, type = "service", lifecycle = "running") =>
  ({ scriptName, health, type, lifecycle }) as never;

// The unhealthy "api" comes last in the list and still wins. Without it "web" is chosen, as
// "build" is a script and not a service; with "build" alone there is nothing to tell.
test("a service that is unwell goes before all others", () => {
  const scripts = [service("build", null, "script"), service("web", "healthy"), service("api", "unhealthy")];
  expect(selectWorkspaceServiceSummary(scripts)?.name).toBe("api");
  expect(selectWorkspaceServiceSummary(scripts.slice(0, 2))?.name).toBe("web");
  expect(selectWorkspaceServiceSummary(scripts.slice(0, 1))).toBeNull();
});
