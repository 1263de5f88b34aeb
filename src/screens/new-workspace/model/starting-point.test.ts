/*
 * Checks how starting points are listed, picked, turned into a checkout request and carried in the
 * message, and which folder an agent gets in the new workspace. The functions are called directly
 * with small literals. `request` makes a change request with overridable fields, and `play` runs
 * events through the reducer from its initial state, so each sequence stands alone.
 */
import { expect, test } from "vitest";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";
import type { UserComposerAttachment } from "@/session/composer-attachment";
import {
  initialPickerSelectionState,
  reducePickerSelection,
  syncPickerPrAttachment,
  withoutPullRequests,
  type PickerSelectionEvent,
} from "./picker-selection";
import { buildBranchPickerItems, buildPickerOptionData } from "./ref-picker-options";
import { remapDraftCwdToWorkspace } from "./remap-cwd";
import { defaultBasePickerItem, pickerItemToCheckoutRequest } from "./starting-ref";

/**
 * The cast lets a few fields stand for a whole search item, and narrows `kind` to its literal.
 */
const request = (number: number, more: Partial<ForgeSearchItem> = {}) =>
  ({ kind: "change_request", number, title: "Dark", headRefName: "dark", ...more }) as ForgeSearchItem & {
    kind: "change_request";
  };

// Each expected line reads `name divergence | accessibility label`. Two lines mean that the origin
// and the local branch are listed apart, which also happens when the counts are missing.
test.each([
  [{ hasLocal: true, hasRemote: true, localAhead: 0, localBehind: 0 }, ["main | main, origin branch"]],
  [
    { hasLocal: true, hasRemote: true, localAhead: 2, localBehind: 1 },
    ["main | main, origin branch", "main (local) +2 −1 | main, local branch, 2 commits ahead and 1 behind origin main"],
  ],
  [{ hasLocal: true, hasRemote: true }, ["main | main, origin branch", "main (local) | main, local branch"]],
  [{ hasLocal: true, hasRemote: false }, ["main | main, local branch"]],
  [{ hasLocal: false, hasRemote: false }, []],
  [{}, ["main | main, branch"]],
])("a branch with %o is listed as %j", (detail, rows) => {
  const items = buildBranchPickerItems([{ name: "main", committerDate: 1, ...detail }]);
  expect(
    items.map(({ name, divergenceLabel, accessibilityLabel }) =>
      [[name, divergenceLabel].filter(Boolean).join(" "), accessibilityLabel].join(" | "),
    ),
  ).toEqual(rows);
});

test("what the workspace starts from stands first, under a name of its own", () => {
  // In seconds, `feature` has 9, request 7 has 5 and `old` has 1, which gives the order expected
  // below.
  const branchDetails = [
    { name: "old", committerDate: 1, hasLocal: true, hasRemote: false },
    { name: "feature", committerDate: 9, hasLocal: false, hasRemote: true },
  ];
  // Request 8 has no head ref, so it must not show up in any list.
  const prItems = [request(7, { updatedAt: "1970-01-01T00:00:05Z" }), request(8, { headRefName: null })];
  // Returns the labels and the index of the selected one, which is -1 when no option has the
  // selected id.
  const labelsFor = (baseItem: ReturnType<typeof defaultBasePickerItem>) => {
    const { options, selectedOptionId } = buildPickerOptionData({ branchDetails, prItems, baseItem });
    return [options.map(({ label }) => label), options.findIndex(({ id }) => id === selectedOptionId)];
  };
  expect(labelsFor(null)).toEqual([["feature", "#7 Dark", "old"], -1]);
  // The listed `feature` is the one on origin. This ref has the same name but another id, so it is
  // added in front with its remote in brackets.
  const upstream = { currentBranch: "feature", upstreamRef: "refs/remotes/upstream/feature" };
  expect(labelsFor(defaultBasePickerItem(upstream))).toEqual([["feature (upstream)", "feature", "#7 Dark", "old"], 0]);
  // `refs/heads/old` is listed already, so it is selected in third place and not moved to the
  // front.
  expect(labelsFor(defaultBasePickerItem({ currentBranch: "old", upstreamRef: null }))).toEqual([
    ["feature", "#7 Dark", "old"],
    2,
  ]);
});

test("asks the host for the branch or the change request that was chosen", () => {
  // Without a current branch there is no base item, and no item makes no request.
  expect(pickerItemToCheckoutRequest(defaultBasePickerItem({ currentBranch: "", upstreamRef: null }))).toBeUndefined();
  // A blank head ref is trimmed to nothing and left out. A request that names no forge counts as
  // GitHub, which also sends `githubPrNumber`.
  expect(pickerItemToCheckoutRequest({ kind: "github-pr", item: request(7, { headRefName: " " }) })).toEqual({
    action: "checkout",
    checkoutSource: { kind: "change_request", forge: "github", number: 7 },
    githubPrNumber: 7,
  });
  // For another forge the number travels in `checkoutSource` alone.
  expect(pickerItemToCheckoutRequest({ kind: "github-pr", item: request(7, { forge: "gitlab" }) })).toEqual({
    action: "checkout",
    refName: "dark",
    checkoutSource: { kind: "change_request", forge: "gitlab", number: 7 },
  });
});

const play = (...events: PickerSelectionEvent[]) =>
  events.reduce(reducePickerSelection, initialPickerSelectionState).selectedItem;

test("a pick holds until the message names a change request anew", () => {
  // Both events name the same place, so the outcomes below differ by the order of events alone.
  const added = { type: "pr-added", item: { kind: "github-pr", item: request(7) }, place: "p" } as const;
  const base = defaultBasePickerItem({ currentBranch: "main", upstreamRef: null })!;
  const picked = { type: "picker-selected", item: base, place: "p" } as const;
  expect(play({ type: "pr-detected" }, added)).toBe(added.item);
  // The pick comes after the detection, so the request that arrives later does not replace it.
  expect(play({ type: "pr-detected" }, picked, added)).toBe(base);
  // Here the detection follows the pick and releases it, so the added request wins.
  expect(play(picked, { type: "pr-detected" }, added)).toBe(added.item);
  expect(play(picked, { type: "target-changed" })).toBeNull();
});

test("the message carries the chosen change request once, and a person's own ones stay", () => {
  const own: UserComposerAttachment = { kind: "forge_change_request", item: request(7) };
  const pick = (number: number) => ({ kind: "github-pr", item: request(number) }) as const;
  const branch = defaultBasePickerItem({ currentBranch: "main", upstreamRef: null })!;
  // Request 7 is attached already, so picking it adds no second copy.
  expect(syncPickerPrAttachment([own], pick(7))).toEqual([own]);
  const both = syncPickerPrAttachment([own], pick(8));
  expect(both).toHaveLength(2);
  // Changing to a branch takes away the picked request 8 and leaves the person's own 7.
  expect(syncPickerPrAttachment(both, branch)).toEqual([own]);
  // This one spares nothing: the person's own request goes too.
  expect(withoutPullRequests(both)).toEqual([]);
});

// `/repository` begins with `/repo` but does not lie below it, so the root is the answer. The
// Windows row matches despite case and slashes, and its result takes the target's backslashes. A
// source of `/` is normalized to an empty string, which lets `/srv/a` lie below it.
test.each([
  ["/repo/pkg/a", "/repo/", "/wt/x", "/wt/x/pkg/a"],
  ["/repository/a", "/repo", "/wt/x", "/wt/x"],
  ["C:\\Repo\\Sub", "c:/repo", "D:\\wt\\x", "D:\\wt\\x\\Sub"],
  ["", "/repo", "/wt/x", "/wt/x"],
  ["/srv/a", "/", "/wt/x", "/wt/x/srv/a"],
  ["/", "/", "/wt/x", "/wt/x"],
])("an agent at %s in %s goes on in %s at %s", (cwd, sourceDirectory, workspaceDirectory, moved) => {
  expect(remapDraftCwdToWorkspace({ cwd, sourceDirectory, workspaceDirectory })).toBe(moved);
});
