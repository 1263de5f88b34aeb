interface Prompt {
  seq: number;
}

/** The prompt under which something with this number stands; null above the first one. The prompts rise. */
export function resolveActivePromptSeq(prompts: readonly Prompt[], readingSeq: number | null): number | null {
  if (readingSeq === null) return null;
  return prompts.findLast(({ seq }) => seq <= readingSeq)?.seq ?? null;
}

/** So many ticks from the pointer, a tick has its usual size again. */
const OUTLINE_MAGNIFY_RADIUS = 3;

/** From 1 under the pointer down to 0, in a soft curve. */
export function promptTickMagnification(distance: number): number {
  const far = Math.abs(distance);
  return far < OUTLINE_MAGNIFY_RADIUS ? (1 + Math.cos((Math.PI * far) / OUTLINE_MAGNIFY_RADIUS)) / 2 : 0;
}
