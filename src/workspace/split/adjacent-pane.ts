import type { WorkspaceLayoutNode } from "@/session/workspace-layout/layout";
import { placePanes, type PaneBox } from "./place-panes";

export type AdjacentPaneDirection = "left" | "right" | "up" | "down";

/** Shares are reckoned on different ways through the tree, and differ by less than this where they mean the same place. */
const TOLERANCE = 1e-6;
const toSteps = (share: number) => Math.round(share / TOLERANCE);

/** Start and end of a box: in the direction of the search, and across it. */
function toSpans({ left, top, width, height }: PaneBox, direction: AdjacentPaneDirection) {
  const x = [left, left + width] as const;
  const y = [top, top + height] as const;
  const isAcross = direction === "left" || direction === "right";
  const [along, across] = isAcross ? [x, y] : [y, x];
  const isBackwards = direction === "left" || direction === "up";
  return { along: isBackwards ? ([-along[1], -along[0]] as const) : along, across };
}

const middle = ([start, end]: readonly [number, number]) => (start + end) / 2;

/** The pane that one comes to from another: the nearest one in that direction, and of those the one most beside it. */
export function findAdjacentPane(
  root: WorkspaceLayoutNode,
  paneId: string,
  direction: AdjacentPaneDirection,
): string | null {
  // A hidden pane is no goal, but its place between two others stays.
  const placed = placePanes(root, () => true).panes.filter(({ pane }) => !pane.hidden);
  const source = placed.find(({ pane }) => pane.id === paneId);
  if (!source) return null;
  const from = toSpans(source.box, direction);

  const candidates = placed.flatMap(({ pane, box }) => {
    const to = toSpans(box, direction);
    const distance = to.along[0] - from.along[1];
    if (pane.id === paneId || distance < -TOLERANCE) return [];
    const shared = Math.min(from.across[1], to.across[1]) - Math.max(from.across[0], to.across[0]);
    const offset = Math.abs(middle(from.across) - middle(to.across));
    const order = [distance, Math.max(0, -shared), -Math.max(0, shared), offset].map(toSteps);
    return [{ id: pane.id, order }];
  });
  const [nearest] = candidates.toSorted((one, other) => {
    const differing = one.order.findIndex((measure, index) => measure !== other.order[index]);
    return differing < 0 ? one.id.localeCompare(other.id) : one.order[differing]! - other.order[differing]!;
  });
  return nearest?.id ?? null;
}
