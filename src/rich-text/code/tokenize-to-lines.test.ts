/*
 * Covers the way from a file path or fence name to an extension, and from there to highlighted
 * lines. The first test depends on its order: it must ask before the grammar is loaded, and then
 * fills the shared cache.
 */
import { expect, test } from "vitest";
import { extensionFromPath } from "./extension-from-path";
import { fenceLanguageToExtension } from "./fence-language";
import { getLanguageForFile } from "@/base/code/grammars";
import { highlightToKeyedLines, MAX_HIGHLIGHT_CHARS, tokenizeToLines } from "./tokenize-to-lines";

test("a text is plain until its grammar is there, and the answer is the same one from then on", async () => {
  expect(tokenizeToLines("a", "ts")).toBeNull();
  await getLanguageForFile("ts")?.load();
  const lines = tokenizeToLines("a", "ts");
  expect(lines).toEqual([[{ text: "a", style: "variable" }]]);
  // 199 other texts and "a" make 200, just what the cache holds, so the same array comes back. The
  // next 200 push it out, and "a" is parsed anew into another array.
  for (let n = 0; n < 199; n += 1) tokenizeToLines(`${n}`, "ts");
  expect(tokenizeToLines("a", "ts")).toBe(lines);
  for (let n = 200; n < 400; n += 1) tokenizeToLines(`${n}`, "ts");
  expect(tokenizeToLines("a", "ts")).not.toBe(lines);
});

test("without a grammar lines are plain; without an extension, and when too long, there are none", () => {
  expect(highlightToKeyedLines("a\n", "toml")).toEqual([
    { key: "line-0", tokens: [{ key: "0-0", token: { text: "a", style: null } }] },
    { key: "line-1", tokens: [{ key: "1-0", token: { text: "", style: null } }] },
  ]);
  expect(tokenizeToLines("a", null)).toBeNull();
  // The limit itself is still allowed; one character more is not.
  expect(tokenizeToLines("a".repeat(MAX_HIGHLIGHT_CHARS), "toml")).toHaveLength(1);
  expect(tokenizeToLines("a".repeat(MAX_HIGHLIGHT_CHARS + 1), "sh")).toBeNull();
});

// Only the last dot of the last part counts, and it needs a character on both sides.
test.each([
  ["C:\\src\\Main.TSX", "tsx"],
  ["a/b.d.ts", "ts"],
  ["config/.env", null],
  ["a/b.", null],
  ["dir.d/file", null],
  [null, null],
])("the extension of %s is %s", (path, extension) => {
  expect(extensionFromPath(path)).toBe(extension);
});

// "constructor" shows that names which plain objects inherit are not taken for aliases.
test.each([
  ["TypeScript title=a", "ts"],
  [".py", "py"],
  ["C#", "cs"],
  ["sh", "sh"],
  ["constructor", "constructor"],
  [" ", null],
  [null, null],
])("a fence named %j holds %s", (language, extension) => {
  expect(fenceLanguageToExtension(language)).toBe(extension);
});
