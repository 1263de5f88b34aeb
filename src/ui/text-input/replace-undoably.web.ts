import { countSameAtEnd, countSameAtStart } from "@/base/count-same";
import type { TextElement } from "./text-element";

let isChanging = false;

/**
 * Runs either a change of a field or its owner's reaction to one. A call from within another does nothing and answers
 * false, so that an owner hears only of what the person changes.
 */
export function changeOnce(run: () => void): boolean {
  if (isChanging) return false;
  isChanging = true;
  try {
    run();
  } finally {
    isChanging = false;
  }
  return true;
}

const isSpace = (text: string, place: number) => /\s/.test(text.charAt(place));
const isBetweenWords = (text: string, place: number) =>
  place === 0 || place === text.length || isSpace(text, place - 1) || isSpace(text, place);

/**
 * What differs between two texts, in whole words, so that no letter of several signs is torn. Words that stay are left
 * alone: a person may be composing one of them.
 */
function findChange(before: string, after: string): { start: number; end: number } {
  let start = countSameAtStart(before, after);
  while (!isBetweenWords(before, start) || !isBetweenWords(after, start)) start -= 1;
  let end = countSameAtEnd(before, after, start);
  while (!isBetweenWords(before, before.length - end) || !isBetweenWords(after, after.length - end)) end -= 1;
  return { start, end };
}

const escapes: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;" };
const escapeText = (text: string) => text.replace(/[&<>]/g, (sign) => escapes[sign]!);

/**
 * Changes the text of the field that has the focus as the person would, in one step that they can undo. A text that is set
 * past the browser's memory gets mixed with older ones by the next undo.
 */
export function replaceUndoably(field: TextElement, text: string): void {
  const { value: before, readOnly, selectionStart } = field;
  if (before === text) return;
  // Some kinds of fields, such as those for addresses of mail, let no code select in them.
  if (selectionStart === null || !("execCommand" in document)) return void (field.value = text);
  const { start, end } = findChange(before, text);
  const inserted = text.slice(start, text.length - end);
  // The browser edits only what a person could edit.
  field.readOnly = false;
  field.setSelectionRange(start, before.length - end);
  // Chromium inserts many lines far faster as HTML, and joins no typed letter to that step. Others don't know it in a field
  // of plain text.
  document.execCommand("insertHTML", false, escapeText(inserted));
  if (field.value === before) document.execCommand(inserted ? "insertText" : "delete", false, inserted);
  field.readOnly = readOnly;
  if (field.value !== text) field.value = text;
  field.setSelectionRange(text.length, text.length);
}
