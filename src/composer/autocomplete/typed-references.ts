/** What a person is typing at the caret: a sign, and as much of a name as is there by now. */
interface TypedReference {
  /** Where the sign stands. */
  start: number;
  /** The caret. */
  end: number;
  query: string;
}

export type ActiveFileMention = TypedReference;

export interface ActiveSlashCommand extends TypedReference {
  /** Commands stand at the very start of a message; elsewhere only skills make sense. */
  position: "start" | "inline";
}

interface TypedText {
  text: string;
  cursorIndex: number;
}

const WHITE_SPACE = /\s/;

/** Looks no further back than the word at the caret, however long the text is. */
function findReference({ text, cursorIndex }: TypedText, sign: "/" | "@"): TypedReference | null {
  const end = Math.min(Math.max(cursorIndex, 0), text.length);
  for (let start = end - 1; start >= 0; start -= 1) {
    const letter = text[start]!;
    if (letter === sign) return { start, end, query: text.slice(start + 1, end) };
    if (letter === '"' || letter === "'" || WHITE_SPACE.test(letter)) return null;
  }
  return null;
}

/** The command at the caret. A slash inside of a word belongs to a path. */
export function findActiveSlashCommand(typed: TypedText): ActiveSlashCommand | null {
  const found = findReference(typed, "/");
  if (!found) return null;
  if (found.start === 0) return { ...found, position: "start" };
  return WHITE_SPACE.test(typed.text[found.start - 1]!) ? { ...found, position: "inline" } : null;
}

/** The file at the caret. Its sign may stand inside of a word. */
export function findActiveFileMention(typed: TypedText): ActiveFileMention | null {
  return findReference(typed, "@");
}

interface SlashCommandReplacement {
  text: string;
  command: TypedReference;
  commandName: string;
}

/** Puts a command in the place of what was typed of it. At the end of the text a blank follows, for the arguments. */
export function applySlashCommandReplacement({ text, command, commandName }: SlashCommandReplacement): string {
  const rest = text.slice(command.end);
  return `${text.slice(0, command.start)}/${commandName}${rest || " "}`;
}

interface FileMentionReplacement {
  text: string;
  mention: TypedReference;
  relativePath: string;
}

export function applyFileMentionReplacement({ text, mention, relativePath }: FileMentionReplacement): string {
  return text.slice(0, mention.start) + formatQuotedFileMentionPath(relativePath) + text.slice(mention.end);
}

export function formatQuotedFileMentionPath(path: string): string {
  return `"${path.replaceAll('"', String.raw`\"`)}"`;
}
