import { createHash } from "node:crypto";
import { setImmediate } from "node:timers/promises";
import { getLanguageForFile } from "../../../src/base/code/grammars.ts";
import { highlightCode, type HighlightToken } from "../../../src/base/code/highlight-code.ts";
import { LRUCache } from "../../../src/base/lru-cache.ts";
import type { CheckoutDiffFile, DiffHunk } from "../../../src/protocol/checkout-records.ts";
import { git } from "./git.ts";
import type { ReadFile } from "./parse-diff.ts";

/** Colours make a diff several times as large, so after so many of its lines the rest stays plain. */
const mostLines = 5000;
/** Whole files are read for them. In bytes, all together and each. */
const mostText = 4_000_000;
const longestText = 500_000;

interface ColoredFile {
  file: CheckoutDiffFile;
  /** Of the text that was read for it. */
  size: number;
}

/** By what makes up the file's diff. A file that is as it was stays the same object. */
const colored = new LRUCache<string, ColoredFile>(500);

/**
 * Gives the lines the classes of their highlighting, from the top of the diff on as far as it pays. A hunk can begin within
 * a comment, so the whole file is looked at.
 */
export async function colorDiff(cwd: string, files: readonly ReadFile[]): Promise<CheckoutDiffFile[]> {
  const fitsLines = createBudget(mostLines);
  const wanted = files
    .filter(({ file: { path, hunks } }) => hunks.length > 0 && getLanguageForFile(path))
    .filter(({ file }) => fitsLines(file.hunks.reduce((sum, { lines }) => sum + lines.length, 0)))
    .map((read) => ({ ...read, key: createHash("sha1").update(JSON.stringify(read)).digest("base64") }));
  const known = new Map(wanted.map(({ key }) => [key, colored.get(key)]));
  const unknown = wanted.flatMap(({ key, oldId }) => (oldId && !known.get(key) ? [oldId] : []));
  const sizes = await readSizes(cwd, unknown);

  const fitsText = createBudget(mostText);
  const chosen = wanted.filter(({ key, oldId = "" }) => {
    const size = known.get(key)?.size ?? sizes.get(oldId) ?? 0;
    return size <= longestText && fitsText(size);
  });
  const oldTexts = await readTexts(
    cwd,
    unknown.filter((id) => chosen.some(({ oldId }) => oldId === id)),
  );
  const results = new Map<CheckoutDiffFile, CheckoutDiffFile>();
  for (const { file, oldId = "", key } of chosen) {
    let result = known.get(key);
    if (!result) {
      await getLanguageForFile(file.path)?.load();
      await setImmediate(); // Lets others have their answers in between.
      result = { file: colorFile(file, oldTexts.get(oldId) ?? ""), size: sizes.get(oldId) ?? 0 };
      colored.set(key, result);
    }
    results.set(file, result.file);
  }
  return files.map(({ file }) => results.get(file) ?? file);
}

/** What is too much for the rest is left out, and smaller ones after it may still fit. */
function createBudget(most: number): (size: number) => boolean {
  let left = most;
  return (size) => {
    if (size > left) return false;
    left -= size;
    return true;
  };
}

async function readSizes(cwd: string, ids: readonly string[]): Promise<Map<string, number>> {
  if (ids.length === 0) return new Map();
  const listed = await git(cwd, ["cat-file", "--batch-check=%(objectname) %(objectsize)"], { input: ids.join("\n") });
  return new Map(
    listed.split("\n").map((line) => {
      const [id = "", size] = line.split(" ");
      return [id, Number(size) || 0];
    }),
  );
}

async function readTexts(cwd: string, ids: readonly string[]): Promise<Map<string, string>> {
  const texts = new Map<string, string>();
  if (ids.length === 0) return texts;
  const output = await git(cwd, ["cat-file", "--batch"], { input: ids.join("\n"), encoding: "latin1" });
  for (let at = 0; at < output.length;) {
    const end = output.indexOf("\n", at);
    const [id = "", , size] = output.slice(at, end).split(" ");
    const next = end + 1 + (Number(size) || 0);
    texts.set(id, Buffer.from(output.slice(end + 1, next), "latin1").toString());
    at = next + 1;
  }
  return texts;
}

function colorFile(file: CheckoutDiffFile, oldText: string): CheckoutDiffFile {
  const oldLines = oldText.replaceAll("\r\n", "\n").split("\n");
  const before = file.deletions > 0 ? highlightCode(oldLines.join("\n"), file.oldPath ?? file.path) : [];
  const after = highlightCode(applyHunks(oldLines, file.hunks).join("\n"), file.path);
  return { ...file, hunks: file.hunks.map((hunk) => colorHunk(hunk, before, after)) };
}

/** The file as it is now. */
function applyHunks(oldLines: readonly string[], hunks: readonly DiffHunk[]): string[] {
  let at = 0;
  const parts = hunks.map(({ oldStart, oldCount, lines }) => {
    const between = oldLines.slice(at, firstIndex(oldStart, oldCount));
    at = firstIndex(oldStart, oldCount) + oldCount;
    const shown = lines.filter(({ type }) => type === "add" || type === "context");
    return [...between, ...shown.map(({ content }) => content)];
  });
  return [...parts.flat(), ...oldLines.slice(at)];
}

/** A side without lines names the line before. */
const firstIndex = (start: number, count: number) => (count === 0 ? start : start - 1);

function colorHunk(hunk: DiffHunk, before: HighlightToken[][], after: HighlightToken[][]): DiffHunk {
  let oldLine = firstIndex(hunk.oldStart, hunk.oldCount);
  let newLine = firstIndex(hunk.newStart, hunk.newCount);
  const lines = hunk.lines.map((line) => {
    if (line.type === "header") return line;
    const tokens = line.type === "remove" ? before[oldLine] : after[newLine];
    if (line.type !== "add") oldLine += 1;
    if (line.type !== "remove") newLine += 1;
    const isPlain = !tokens?.some(({ style }) => style !== null);
    // Where the whitespace is to be ignored, a line can differ from the one that stands there.
    if (isPlain || tokens!.map(({ text }) => text).join("") !== line.content) return line;
    return { ...line, tokens };
  });
  return { ...hunk, lines };
}
