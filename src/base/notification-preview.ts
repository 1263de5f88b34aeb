const MAX_LENGTH = 220;

/**
 * Applied in this order. A marker at the start of a line may have up to three blanks before it. The text within
 * brackets is limited in length: where thousands of brackets are never closed, each would otherwise be searched for to
 * the end of the text. For the same reason the blanks before a code fence may not include any of the four characters
 * that end a line.
 */
const markdownRewrites: [pattern: RegExp, text: string][] = [
  [/\r\n/g, "\n"],
  [/^[^\S\n\r\u2028\u2029]*```.*$/gm, ""],
  [/^[^\S\n\r\u2028\u2029]*~~~.*$/gm, ""],
  // An image, and then a link, becomes its text.
  [/!\[([^\]]{0,300})\]\((?:\\.|[^\\()])*\)/g, "$1"],
  [/\[([^\]]{1,300})\]\((?:\\.|[^\\()])*\)/g, "$1"],
  [/^\s{0,3}#{1,6}\s+/gm, ""],
  [/^\s{0,3}>+\s?/gm, ""],
  [/^\s{0,3}(?:[*+-]|\d+\.)\s+/gm, ""],
  [/^\s{0,3}(?:[-*_]\s*){3,}$/gm, ""],
  [/`([^`]+)`/g, "$1"],
  [/\*\*([^*]+)\*\*/g, "$1"],
  [/__([^_]+)__/g, "$1"],
  [/\*([^*\n]+)\*/g, "$1"],
  [/_([^_\n]+)_/g, "$1"],
  [/~~([^~]+)~~/g, "$1"],
  [/<([^>\n]{1,300})>/g, "$1"],
];

function stripMarkdownToText(markdown: string): string {
  return markdownRewrites.reduce((text, [pattern, replacement]) => text.replace(pattern, replacement), markdown);
}

function truncateNotificationText(text: string): string {
  if (text.length <= MAX_LENGTH) return text;
  const end = MAX_LENGTH - 3;
  const isPairCut = /[\uD800-\uDBFF]/.test(text.charAt(end - 1)) && /[\uDC00-\uDFFF]/.test(text.charAt(end));
  return `${text.slice(0, isPairCut ? end - 1 : end).trimEnd()}...`;
}

/** One short line of a text for a notification, or null when nothing is left of it. */
export function buildNotificationPreview(markdown: string | null | undefined): string | null {
  const text = stripMarkdownToText(markdown ?? "")
    .replaceAll(/\s+/g, " ")
    .trim();
  return text ? truncateNotificationText(text) : null;
}
