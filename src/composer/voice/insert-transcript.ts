import type { ComposerInputSnapshot } from "../message-input/composer-input-snapshot";

/** Chinese and Japanese, where no blanks stand between words. */
const UNSPACED = /[\u3000-\u30FF\u3400-\u9FFF\uF900-\uFAFF\uFF00-\uFFEF]/;
const blankBetween = (before = "", after = "") => (UNSPACED.test(before + after) ? "" : " ");

/** Puts what was said where the caret is, as a word among the others. */
export function insertTranscript({ text, selection }: ComposerInputSnapshot, transcript: string) {
  const before = text.slice(0, selection.start);
  const after = text.slice(selection.end);
  const start = before + (/[^\s([{]$/.test(before) ? blankBetween(before.at(-1), transcript[0]) : "") + transcript;
  const caret = start.length;
  const blank = /^[\p{L}\p{N}]/u.test(after) ? blankBetween(transcript.at(-1), after[0]) : "";
  return { text: start + blank + after, selection: { start: caret, end: caret } };
}
