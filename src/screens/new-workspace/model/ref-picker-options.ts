/*
 * Turns a host's branch suggestions and a forge's search hits into one sorted option list, plus a
 * map from option id back to the item. Each branch detail becomes two rows, one or none, and the
 * item that the workspace starts from is added when its id is not yet among them. Ids from
 * `pickerOptionId` tie the list, the map and `selectedOptionId` together, so all three have to be
 * built with it. Times are compared in seconds, whatever the source.
 */
import type { PayloadOf } from "@/client/message-types";
import { getForgePresentation } from "@/git/forge/forge-presentation";
import { normalizeForge } from "@/protocol/forge";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";
import { branchNameFromRef, type BranchPickerItem, type RefPickerItem } from "./starting-ref";

type BranchSuggestions = PayloadOf<"branch_suggestions_response">;
type BranchDetail = NonNullable<BranchSuggestions["branchDetails"]>[number];

export interface RefPickerOptionData {
  options: { id: string; label: string }[];
  itemById: ReadonlyMap<string, RefPickerItem>;
  /** Of what the workspace starts from; empty when nothing is known. */
  selectedOptionId: string;
}

/** Older hosts tell the names alone. */
export function normalizeBranchDetails(answer: BranchSuggestions | undefined): BranchDetail[] {
  // An empty `branchDetails` counts as missing, so the names in `branches` are used then too.
  if (answer?.branchDetails?.length) return answer.branchDetails;
  // Time 0 sorts these behind every dated entry. With neither `hasLocal` nor `hasRemote` set, each
  // name becomes a single row whose ref is the bare name.
  return (answer?.branches ?? []).map((name) => ({ name, committerDate: 0 }));
}

const countCommits = (count: number) => `${count} ${count === 1 ? "commit" : "commits"}`;

/** With a real minus: a hyphen is too short beside a plus. */
const divergenceLabel = (ahead: number, behind: number) =>
  [ahead > 0 && `+${ahead}`, behind > 0 && `−${behind}`].filter(Boolean).join(" ");

/**
 * The noun stands with the first count only: 2 and 1 give "2 commits ahead and 1 behind origin
 * main".
 */
function divergenceAccessibility(ahead: number, behind: number, target: string): string {
  if (ahead > 0 && behind > 0) return `${countCommits(ahead)} ahead and ${behind} behind ${target}`;
  if (ahead > 0) return `${countCommits(ahead)} ahead of ${target}`;
  return behind > 0 ? `${countCommits(behind)} behind ${target}` : `up to date with ${target}`;
}

/** A branch shows twice where the local one is not what its origin is, or they were not compared. */
export function buildBranchPickerItems(details: readonly BranchDetail[]): BranchPickerItem[] {
  return details.flatMap((detail): BranchPickerItem[] => {
    const { name, committerDate, hasLocal, hasRemote, localAhead, localBehind } = detail;
    const kind = "branch";
    // Undefined means that the place is unknown. Two times `false` is different: it passes this
    // check and yields no row.
    if (hasLocal === undefined && hasRemote === undefined) {
      return [{ kind, name, refName: name, accessibilityLabel: `${name}, branch`, committerDate }];
    }
    const isCompared = hasLocal && hasRemote && localAhead !== undefined && localBehind !== undefined;
    // Missing counts leave `isCompared` false, so the branch counts as apart and gets both rows.
    // Only 0 ahead and 0 behind folds them into the origin row.
    const isApart = hasLocal && hasRemote && !(isCompared && localAhead === 0 && localBehind === 0);
    const items: BranchPickerItem[] = [];
    if (hasRemote) {
      const refName = `refs/remotes/origin/${name}`;
      items.push({ kind, name, refName, accessibilityLabel: `${name}, origin branch`, committerDate });
    }
    // A branch without a remote keeps its plain name, since no second row needs telling apart from
    // it.
    if (hasLocal && (isApart || !hasRemote)) {
      const spoken = `${name}, local branch`;
      items.push({
        kind,
        name: isApart ? `${name} (local)` : name,
        refName: `refs/heads/${name}`,
        committerDate,
        ...(isCompared
          ? {
              divergenceLabel: divergenceLabel(localAhead, localBehind),
              accessibilityLabel: `${spoken}, ${divergenceAccessibility(localAhead, localBehind, `origin ${name}`)}`,
            }
          : { accessibilityLabel: spoken }),
      });
    }
    return items;
  });
}

export function pickerItemLabel(item: RefPickerItem): string {
  if (item.kind === "branch") return item.name;
  const { forge, number, title } = item.item;
  return `${getForgePresentation(normalizeForge(forge)).numberPrefix}${number} ${title}`;
}

/**
 * The full ref keeps the two rows of one branch distinct: `branch:refs/heads/main` and
 * `branch:refs/remotes/origin/main`. The `github-pr:` prefix is used for every forge.
 */
export function pickerOptionId(item: RefPickerItem): string {
  return item.kind === "branch" ? `branch:${item.refName}` : `github-pr:${item.item.number}`;
}

/** Of two branches with one name, tells which this one is. */
function disambiguate(item: BranchPickerItem): BranchPickerItem {
  const { name, refName, accessibilityLabel } = item;
  // `refs/remotes/upstream/feature` gives `upstream`. Any other ref leaves `remote` undefined, and
  // a bare one is then returned unchanged.
  const [, remote] = /^refs\/remotes\/([^/]+)\//.exec(refName) ?? [];
  const qualifier = refName.startsWith("refs/heads/") ? "local" : remote;
  if (!qualifier) return item;
  const qualified = `${branchNameFromRef(refName)} (${qualifier})`;
  // Relies on the label beginning with the name: "feature, upstream branch" becomes "feature
  // (upstream), upstream branch".
  return { ...item, name: qualified, accessibilityLabel: qualified + accessibilityLabel.slice(name.length) };
}

/**
 * A missing or unreadable date parses to NaN, which becomes 0 and so sorts last.
 */
const secondsOf = (date: string | undefined) => Math.floor((Date.parse(date ?? "") || 0) / 1000);

/** The newest first, and before all of them what the workspace starts from, unless it is among them. */
export function buildPickerOptionData({
  branchDetails,
  prItems,
  baseItem,
}: {
  branchDetails: readonly BranchDetail[];
  prItems: readonly ForgeSearchItem[];
  baseItem: RefPickerItem | null;
}): RefPickerOptionData {
  const branches = buildBranchPickerItems(branchDetails).map((item) => ({ item, time: item.committerDate ?? 0 }));
  const changeRequests = prItems
    .filter(({ headRefName }) => headRefName)
    .map((item) => ({ item: { kind: "github-pr" as const, item }, time: secondsOf(item.updatedAt) }));
  const entries: { item: RefPickerItem; time: number }[] = [...branches, ...changeRequests];
  const baseId = baseItem ? pickerOptionId(baseItem) : "";
  // A starting point that is already listed keeps its place by date and is merely selected.
  if (baseItem && !entries.some(({ item }) => pickerOptionId(item) === baseId)) {
    const isAmbiguous = baseItem.kind === "branch" && branches.some(({ item }) => item.name === baseItem.name);
    entries.push({ item: isAmbiguous ? disambiguate(baseItem) : baseItem, time: Infinity });
  }
  // Infinity minus itself is no number, but there is only one.
  const sorted = entries.toSorted((a, b) => (a.time === b.time ? 0 : b.time - a.time));
  // `disambiguate` leaves `refName` alone, so the renamed entry is still found under `baseId`.
  return {
    options: sorted.map(({ item }) => ({ id: pickerOptionId(item), label: pickerItemLabel(item) })),
    itemById: new Map(sorted.map(({ item }) => [pickerOptionId(item), item])),
    selectedOptionId: baseId,
  };
}
