export interface Step {
  type: "same" | "removed" | "added";
  text: string;
}

/** How many comparisons may still be made, over several calls. */
export interface Budget {
  comparisons: number;
}

/**
 * Leads from one list to the other along a longest common subsequence, removals first. Lists too long for the budget
 * are aligned by items that each holds once, and what even those leave open is removed whole and added whole.
 */
export function align(before: string[], after: string[], budget: Budget): Step[] {
  const start = before.findIndex((text, index) => text !== after[index]);
  if (start < 0) return [...steps("same", before), ...steps("added", after.slice(before.length))];
  if (start > 0)
    return [...steps("same", before.slice(0, start)), ...align(before.slice(start), after.slice(start), budget)];

  const comparisons = before.length * after.length;
  if (comparisons <= budget.comparisons) {
    budget.comparisons -= comparisons;
    return alignExactly(before, after);
  }
  if (before.at(-1) === after.at(-1)) {
    let end = 1;
    while (before.at(-end - 1) === after.at(-end - 1)) end += 1;
    return [...align(before.slice(0, -end), after.slice(0, -end), budget), ...steps("same", before.slice(-end))];
  }
  budget.comparisons -= before.length + after.length;
  const anchor = budget.comparisons > 0 && findAnchor(before, after);
  if (!anchor) return [...steps("removed", before), ...steps("added", after)];
  return [
    ...align(before.slice(0, anchor.before), after.slice(0, anchor.after), budget),
    ...align(before.slice(anchor.before), after.slice(anchor.after), budget),
  ];
}

function steps(type: Step["type"], texts: string[]): Step[] {
  return texts.map((text) => ({ type, text }));
}

function alignExactly(before: string[], after: string[]): Step[] {
  // At i and j: the length of the longest common subsequence of what follows from there.
  const width = after.length + 1;
  const lengths = new Uint32Array((before.length + 1) * width);
  const lengthAt = (i: number, j: number) => lengths[i * width + j] ?? 0;
  for (let i = before.length - 1; i >= 0; i -= 1) {
    for (let j = after.length - 1; j >= 0; j -= 1) {
      lengths[i * width + j] =
        before[i] === after[j] ? lengthAt(i + 1, j + 1) + 1 : Math.max(lengthAt(i + 1, j), lengthAt(i, j + 1));
    }
  }
  const path: Step[] = [];
  let i = 0;
  let j = 0;
  for (;;) {
    const removed = before[i];
    const added = after[j];
    if (removed === undefined || added === undefined) break;
    const type = removed === added ? "same" : lengthAt(i + 1, j) >= lengthAt(i, j + 1) ? "removed" : "added";
    path.push({ type, text: type === "added" ? added : removed });
    if (type !== "added") i += 1;
    if (type !== "removed") j += 1;
  }
  return [...path, ...steps("removed", before.slice(i)), ...steps("added", after.slice(j))];
}

/** The item nearest the middle that both lists hold, each once. */
function findAnchor(before: string[], after: string[]): { before: number; after: number } | undefined {
  const middle = before.length / 2;
  const placesAfter = placesOfSingles(after);
  let nearest: { before: number; after: number } | undefined;
  for (const [text, place] of placesOfSingles(before)) {
    const placeAfter = placesAfter.get(text);
    if (placeAfter === undefined) continue;
    if (nearest && Math.abs(nearest.before - middle) <= Math.abs(place - middle)) continue;
    nearest = { before: place, after: placeAfter };
  }
  return nearest;
}

function placesOfSingles(texts: string[]): Map<string, number> {
  const places = new Map<string, number>();
  const repeated = new Set<string>();
  for (const [place, text] of texts.entries()) {
    if (places.has(text)) repeated.add(text);
    places.set(text, place);
  }
  for (const text of repeated) places.delete(text);
  return places;
}
