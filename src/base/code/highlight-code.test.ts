/*
 * Checks highlighting with the real grammars: one sample for each of many languages, then line
 * ends, growing code and the time limit. `highlightCode` works at once and gives plain lines until
 * a grammar is there, so each test that needs colours loads its grammar first. The module also
 * remembers the last code it highlighted, and the later tests use that memory deliberately.
 */
import { expect, test, vi } from "vitest";
import { getLanguageForFile, getSupportedExtensions } from "./grammars.ts";
import { highlightCode } from "./highlight-code.ts";

async function highlight(code: string, extension: string) {
  await getLanguageForFile(extension)?.load();
  return highlightCode(code, `x.${extension}`);
}

/** A text in the language, and a run in it that only its own grammar gives this class. */
const samples: Record<string, [code: string, run: string, style: string]> = {
  js: ["class A { b = `c${d}` }", "class", "keyword"],
  jsx: ["const a = <b.c d={e} />", "d", "attribute"],
  ts: ["let a: Bcd = e", "Bcd", "type"],
  tsx: ["const a: Bcd = <div />", "Bcd", "type"],
  mjs: ["await f(1)", "1", "constant"],
  cpp: ["#include <a>\nint main() {}", "int", "type"],
  json: ['{ "a": true }', "true", "constant"],
  css: ["@media { a { color: #fff } }", "@media", "keyword"],
  html: ["<b>a</b><script>let c</script>", "let", "keyword"],
  svelte: ["<script>let c</script>{#if a}b{/if}", "let", "keyword"],
  astro: ["---\nlet c: D;\n---\n<b>a</b>", "D", "type"],
  xml: ['<a b="c"/>', "b", "attribute"],
  java: ["final int a = 1;", "final", "keyword"],
  py: ["def a(): # b", "# b", "comment"],
  go: ["func a() {}", "func", "keyword"],
  php: ["echo 'a';", "'a'", "string"],
  yaml: ["a: b # c", "# c", "comment"],
  rs: ["fn a() { b!() }", "fn", "keyword"],
  swift: ["func a() {}", "func", "keyword"],
  dart: ["final a = 'b';", "final", "keyword"],
  cs: ["public record A(int B);", "public", "keyword"],
  nix: ['{ a = "b"; }', '"b"', "string"],
  ex: ["defmodule A do end", "do", "keyword"],
  sh: ["if a; then b 'c'; fi", "'c'", "string"],
  diff: ["@@ -1 +1 @@\n-a\n+b", "+b", "string"],
  md: ["# a *b*", "# a *b*", "heading"],
};

test.each(Object.entries(samples))("%s has a grammar of its own", async (extension, [code, run, style]) => {
  const lines = await highlight(code, extension);
  // Joining the runs must give back the code exactly, so no character may be lost or doubled.
  expect(lines.map((line) => line.map(({ text }) => text).join("")).join("\n")).toBe(code);
  expect(lines.flat()).toContainEqual({ text: run, style });
});

test("spaces at the end of a diff's line are nothing to warn of", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  await highlight("+a  ", "diff");
  expect(warn).not.toHaveBeenCalled();
  warn.mockRestore();
});

test("only the listed extensions have a language, whatever their case", () => {
  expect(getSupportedExtensions()).toHaveLength(43);
  // A name without a dot is taken whole as the extension, so "md" finds the same object as
  // "README.MD".
  expect(getLanguageForFile("README.MD")).toBe(getLanguageForFile("md"));
  // The last two are names that a plain object would inherit; a lookup there would find something.
  for (const name of ["Makefile", "a.", "a.constructor", "__proto__"]) expect(getLanguageForFile(name)).toBeNull();
});

test("line ends stay where they are, and every line has a run", async () => {
  expect(await highlight("a\r\n\n", "ts")).toEqual([
    [
      { text: "a", style: "variable" },
      { text: "\r", style: null },
    ],
    [{ text: "", style: null }],
    [{ text: "", style: null }],
  ]);
});

test("code that streams in ends up as if it had come at once, and keeps the lines that stay as they are", async () => {
  const code = "/* a\nb */ const c = `d\n${e + `f`}`;\nfunction g() {\n  return /h/;\n}";
  // Python must be loaded too: without its parser the call in the loop would return early and
  // leave the remembered code in place.
  await highlight("", "py");
  let before = await highlight("", "ts");
  for (let end = 1; end <= code.length; end += 1) {
    // This takes over the tree and lines of the prefix one character shorter, while the second
    // call below parses from nothing. Both must agree at every length.
    const grown = highlightCode(code.slice(0, end), "x.ts");
    // What comes in between makes the next one start anew.
    highlightCode("", "x.py");
    before = highlightCode(code.slice(0, end), "x.ts");
    expect(grown).toEqual(before);
  }
  // `toBe` asks for the very same array, not an equal one: an added line end must leave the first
  // line untouched.
  expect(highlightCode(`${code}\n`, "x.ts")[0]).toBe(before[0]);
});

test("code that would take too long is coloured as far as time allows, and all of it is there", async () => {
  await highlight("", "ts");
  const clock = vi.spyOn(Date, "now");
  let reads = 0;
  // Each look at the clock costs 20 ms. The first gives 20 and sets the end at 320; the sixteenth
  // gives 320, which is not yet past it, and the seventeenth gives 340 and stops the parse.
  clock.mockImplementation(() => (reads += 1) * 20);
  const code = "let a;\n".repeat(100);
  const lines = highlightCode(code, "x.ts");
  const readsOfFirst = reads;
  const grown = highlightCode(`${code}let b`, "x.ts");
  clock.mockRestore();
  expect(lines[0]).toEqual(grown[0]);
  expect(lines[0]).toContainEqual({ text: "let", style: "keyword" });
  // The tree ends before this line, so its text comes through without a class.
  expect(grown.at(-1)).toEqual([{ text: "let b", style: null }]);
  // No further look at the clock means no second parse: the unfinished tree was taken over as it
  // was.
  expect(reads).toBe(readsOfFirst);
});
