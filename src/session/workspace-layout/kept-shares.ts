import { listPanes, type WorkspaceLayoutNode } from "./layout.ts";

type SizesByGroup = Readonly<Record<string, readonly number[]>>;

/**
 * For each group its children, each as the ids of the panes in it. The explorer is docked beside them and doesn't
 * count.
 */
function listNeighbours(
  node: WorkspaceLayoutNode,
  explorerPaneId: string | null,
  found = new Map<string, string[][]>(),
): Map<string, string[][]> {
  if (node.kind === "pane") return found;
  const { id, children } = node.group;
  const paneIds = children.map((child) =>
    listPanes(child).flatMap((pane) => (pane.id === explorerPaneId ? [] : pane.id)),
  );
  found.set(
    id,
    paneIds.filter(({ length }) => length > 0),
  );
  for (const child of children) listNeighbours(child, explorerPaneId, found);
  return found;
}

interface Change {
  before: WorkspaceLayoutNode;
  after: WorkspaceLayoutNode;
  explorerPaneId: string | null;
}

/**
 * Keeps the sizes that a person has dragged, as long as the same neighbours share the room: others would get widths
 * that were not meant for them.
 */
export function keepSharesOfSameNeighbours(
  sizes: SizesByGroup,
  { before, after, explorerPaneId }: Change,
): SizesByGroup {
  const then = listNeighbours(before, explorerPaneId);
  const now = listNeighbours(after, explorerPaneId);
  const kept = Object.entries(sizes).filter(([groupId]) => {
    const [were = [], are = []] = [then.get(groupId), now.get(groupId)];
    return (
      are.length > 0 && were.length === are.length && were.every((ids, at) => ids.some((id) => are[at]!.includes(id)))
    );
  });
  return kept.length === Object.keys(sizes).length ? sizes : Object.fromEntries(kept);
}
