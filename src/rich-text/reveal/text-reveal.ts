import { graphemeSegmenter } from "./grapheme-segmenter";

export type TextPhase = "streaming" | "complete";

/**
 * How much of the text that has arrived is shown, in UTF-16 units. A step that changes nothing gives back the same
 * state.
 */
export interface TextRevealState {
  target: string;
  revealed: number;
}

/** What has arrived is due in full after this time. */
const TEXT_REVEAL_HORIZON_MS = 150;
const TEXT_REVEAL_FRAME_INTERVAL_MS = 1000 / 60;
/** After a pause no step counts more time than this. */
const MAX_ELAPSED_MS = 250;

export function isTextRevealPacingSupported(): boolean {
  return graphemeSegmenter !== null;
}

export function beginTextReveal(text: string): TextRevealState {
  return { target: text, revealed: text.length };
}

/** The new text need not go on from the old one. */
export function retargetTextReveal(state: TextRevealState, text: string): TextRevealState {
  return state.target === text ? state : { target: text, revealed: Math.min(state.revealed, text.length) };
}

/** How many units to uncover now. */
export function computeRevealStep(step: { backlog: number; elapsedMs: number; horizonMs?: number }): number {
  const { backlog, horizonMs = TEXT_REVEAL_HORIZON_MS } = step;
  if (backlog <= 0) return 0;
  const elapsed = Math.min(Math.max(step.elapsedMs, 0), MAX_ELAPSED_MS);
  if (elapsed >= horizonMs) return backlog;
  // In this order: a share worked out first would round to other steps.
  return Math.ceil((backlog * elapsed) / horizonMs);
}

export function advanceTextReveal(state: TextRevealState, elapsedMs: number, horizonMs?: number): TextRevealState {
  const step = computeRevealStep({ backlog: state.target.length - state.revealed, elapsedMs, horizonMs });
  return step > 0 ? { ...state, revealed: state.revealed + step } : state;
}

export function completeTextReveal(state: TextRevealState): TextRevealState {
  return isTextRevealSettled(state) ? state : beginTextReveal(state.target);
}

export function isTextRevealSettled(state: TextRevealState): boolean {
  return state.revealed >= state.target.length;
}

/**
 * Null when this frame comes too early: faster displays get 60 steps a second too. Time left over from one step counts
 * towards the next.
 */
export function nextTextRevealFrame(
  lastStepAtMs: number | null,
  nowMs: number,
): { elapsedMs: number; frameAtMs: number } | null {
  const elapsedMs = lastStepAtMs === null ? TEXT_REVEAL_FRAME_INTERVAL_MS : nowMs - lastStepAtMs;
  if (elapsedMs < TEXT_REVEAL_FRAME_INTERVAL_MS) return null;
  return { elapsedMs, frameAtMs: nowMs - (elapsedMs % TEXT_REVEAL_FRAME_INTERVAL_MS) };
}

/** Letters that never join what stands beside them: the Latin ones and most of those of China and Japan. */
const plain = /[ -\u02ff\u3041-\u3096\u30a1-\u30fc\u3400-\u9fff]/;

/** The nearest place before the index where a character ends for certain. */
function findCertainBoundary(text: string, index: number): number {
  let start = index;
  while (start > 0 && text[start - 1] !== "\n" && !(plain.test(text[start - 1]!) && plain.test(text[start]!)))
    start -= 1;
  return start;
}

/** The last place up to the index that cuts no character, as readers see it, in two. */
export function clampToSafeRevealBoundary(text: string, index: number): number {
  if (index <= 0 || !graphemeSegmenter) return 0;
  if (index >= text.length) return text.length;
  // Only the surroundings count: a long text costs no more than a short one.
  const start = findCertainBoundary(text, index);
  const surroundings = text.slice(start, index + 2);
  return start + (graphemeSegmenter.segment(surroundings).containing(index - start)?.index ?? 0);
}

/** Without a last character that may go on in the text still to come. */
function withoutUnfinishedEnd(text: string): string {
  if (/[\ud800-\udbff]$|\u200d$/.test(text)) return text.slice(0, -1);
  const flags = /(?:\ud83c[\udde6-\uddff])+$/.exec(text)?.[0].length ?? 0;
  return flags % 4 === 0 ? text : text.slice(0, -2);
}

export function visibleRevealedText(state: TextRevealState, { streaming }: { streaming: boolean }): string {
  const { target, revealed } = state;
  if (!isTextRevealSettled(state)) return target.slice(0, clampToSafeRevealBoundary(target, revealed));
  return streaming ? withoutUnfinishedEnd(target) : target;
}
