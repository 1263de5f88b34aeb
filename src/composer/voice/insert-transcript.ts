import type { ComposerInputSnapshot } from "../message-input/composer-input-snapshot";

/** Puts what was said where the caret is, as a word among the others. */
export function insertTranscript({ text, selection }: ComposerInputSnapshot, transcript: string) {
  const before = text.slice(0, selection.start);
  const after = text.slice(selection.end);
  const start = before + (/\S$/.test(before) ? " " : "") + transcript;
  const caret = start.length;
  return { text: start + (/^[\p{L}\p{N}]/u.test(after) ? " " : "") + after, selection: { start: caret, end: caret } };
}
