import type { ChecksSummary } from "./summarize-checks";

export const RING_RADIUS = 8.5;
export const RING_LENGTH = 2 * Math.PI * RING_RADIUS;

const GAP = 2;
/** So that one check among hundreds can still be seen. */
const SHORTEST = 1.5;

/** The arcs of a ring, each as long as its share, with a gap after it. */
export function buildSegments({ parts, total }: Pick<ChecksSummary, "parts" | "total">) {
  let offset = 0;
  return parts.map(({ status, count }) => {
    const arc = (count / total) * RING_LENGTH;
    const segment = { status, offset, dash: parts.length === 1 ? RING_LENGTH : Math.max(arc - GAP, SHORTEST) };
    offset += arc;
    return segment;
  });
}
