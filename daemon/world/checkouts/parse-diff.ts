import type { CheckoutDiffFile, DiffHunk, DiffLine } from "../../../src/protocol/checkout-records.ts";

export interface CheckoutDiff {
  files: CheckoutDiffFile[];
  /** Then the files are not complete. */
  diffTooLarge?: boolean;
}

/** Git would look for changes in each submodule by its own settings, and run what these name. */
export const notInSubmodules = "--ignore-submodules=dirty";

/** For whoever names files to git: a name may hold an asterisk. */
export const literalPaths = { GIT_LITERAL_PATHSPECS: "1" };

/** What "git diff" has to be told so that its output can be read here, whatever the user has set. */
export const readableDiff = [
  "--no-color",
  "--no-ext-diff",
  "--no-textconv",
  "--submodule=short",
  notInSubmodules,
  "--src-prefix=a/",
  "--dst-prefix=b/",
  "--unified=3",
  "--find-renames",
  "--relative",
  "--full-index",
];

/** A file with more to show is not shown. In characters. */
export const longestFileDiff = 1_000_000;

const lineTypes: Record<string, DiffLine["type"]> = { "+": "add", "-": "remove", " ": "context", "\\": "header" };

export interface ReadFile {
  file: CheckoutDiffFile;
  /** Under which git keeps the file as it was before. */
  oldId?: string;
}

/** The lines come without the mark that tells what they are, and without the carriage return of Windows files. */
export function parseDiff(patch: string): ReadFile[] {
  return `\n${patch}`.split("\ndiff --git ").slice(1).map(parseFile);
}

function parseFile(text: string): ReadFile {
  const lines = text.replace(/\n$/, "").split("\n");
  const firstHunk = lines.findIndex((line) => line.startsWith("@@ "));
  const header = firstHunk < 0 ? lines : lines.slice(0, firstHunk);
  const find = (start: string) => header.find((line) => line.startsWith(start))?.slice(start.length);
  const oldPath = find("rename from ");
  const hunks = firstHunk < 0 ? [] : parseHunks(lines.slice(firstHunk));
  const count = (wanted: DiffLine["type"]) =>
    hunks.reduce((total, hunk) => total + hunk.lines.filter(({ type }) => type === wanted).length, 0);
  const isTooLarge = text.length > longestFileDiff;
  const ids = /^([0-9a-f]+)\.\.([0-9a-f]+)/.exec(find("index ") ?? "")?.slice(1) ?? [];
  const [oldId, contentId] = ids.map((id) => (/[1-9a-f]/.test(id) ? id : undefined));
  const file: CheckoutDiffFile = {
    path: unquote(find("rename to ") ?? samePath(header[0]!)),
    oldPath: oldPath && unquote(oldPath),
    isNew: find("new file mode") !== undefined,
    isDeleted: find("deleted file mode") !== undefined,
    additions: count("add"),
    deletions: count("remove"),
    hunks: isTooLarge ? [] : hunks,
    status: isTooLarge ? "too_large" : find("Binary files ") === undefined ? "ok" : "binary",
    contentId,
  };
  return { file, oldId };
}

/** The first line says the path twice, as "a/path b/path" or both in quotes. */
function samePath(line: string): string {
  const path = line.slice((line.length + 1) / 2);
  return path.replace(/^("?)b\//, "$1");
}

const escapes: Record<string, string> = { t: "\t", n: "\n", r: "\r", a: "\x07", b: "\b", v: "\v", f: "\f" };

/** Git puts paths with unusual characters in quotes. */
export function unquote(path: string): string {
  if (!path.startsWith('"')) return path;
  return path
    .slice(1, -1)
    .replaceAll(/\\([0-7]{3}|.)/g, (_, code: string) =>
      code.length === 3 ? String.fromCharCode(parseInt(code, 8)) : (escapes[code] ?? code),
    );
}

function parseHunks(lines: readonly string[]): DiffHunk[] {
  const hunks: DiffHunk[] = [];
  for (const line of lines) {
    const range = /^@@ -(\d+)(?:,(\d+))? \+(\d+)(?:,(\d+))? @@/.exec(line);
    if (range) {
      const [oldStart = 0, oldCount = 1, newStart = 0, newCount = 1] = range
        .slice(1)
        .map((count) => (count === undefined ? undefined : Number(count)));
      hunks.push({
        oldStart,
        oldCount,
        newStart,
        newCount,
        lines: [{ type: "header", content: line.replace(/\r$/, "") }],
      });
    } else {
      const type = lineTypes[line[0] ?? " "] ?? "context";
      hunks.at(-1)?.lines.push({ type, content: (type === "header" ? line : line.slice(1)).replace(/\r$/, "") });
    }
  }
  return hunks;
}

/** A file that git doesn't know yet, as if it did. */
export function describeNewFile(path: string, text: string): CheckoutDiffFile {
  const lines = text.replace(/\n$/, "").split("\n");
  const additions = text ? lines.length : 0;
  const hunk = [`@@ -0,0 +1,${additions} @@`, ...lines.map((line) => `+${line}`)];
  if (!text.endsWith("\n")) hunk.push("\\ No newline at end of file");
  const hunks = text ? parseHunks(hunk) : [];
  return { path, isNew: true, isDeleted: false, additions, deletions: 0, hunks, status: "ok" };
}
