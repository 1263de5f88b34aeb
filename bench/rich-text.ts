/*
 * Measures how much work on code and markdown is done again when a text is mounted anew or grows
 * by a little, and how the cost grows with hostile text. Counts are taken by comparing results by
 * identity or by wrapping the parser. Times appear only as ratios between a long text and a short
 * one. The TypeScript grammar has to be loaded before the rows are built, because they are worked
 * out at once.
 */
import { getLanguageForFile } from "@/base/code/grammars";
import { highlightCode } from "@/base/code/highlight-code";
import { highlightToKeyedLines } from "@/rich-text/code/tokenize-to-lines";
import { createMarkdownReader } from "@/rich-text/markdown/markdown-node";
import { createAssistantMarkdownParser } from "@/rich-text/markdown/markdown-parser";
import { splitHtmlishMarkdown } from "@/rich-text/markdown/split-htmlish-markdown";
import { clampToSafeRevealBoundary, nextTextRevealFrame } from "@/rich-text/reveal/text-reveal";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

const code = "export const value = useMemo(() => `Hello, ${name}!`, [name, 42]); // comment\n".repeat(100);

function countParses(): number {
  // The first highlighting happens before the parser is watched, so only the hundred repeats
  // count.
  highlightToKeyedLines(code, "ts");
  const parser = getLanguageForFile("ts")!.parser!;
  // Bound to its parser, because it is called on its own below and put back at the end.
  const startParse = parser.startParse.bind(parser);
  let parses = 0;
  parser.startParse = (...args) => {
    parses += 1;
    return startParse(...args);
  };
  for (let mount = 0; mount < 100; mount += 1) highlightToKeyedLines(code, "ts");
  parser.startParse = startParse;
  return parses;
}

function countNewLines(): number {
  const before = highlightCode(code, "x.ts");
  // The code ends with a line break, so the new letter stands on a last line of its own. Any other
  // line that is not the very same as before counts as drawn anew.
  return highlightCode(`${code}a`, "x.ts").filter((line, index) => line !== before[index]).length;
}

function countRevealSteps(framesPerSecond: number): number {
  let steps = 0;
  let lastStepAt: number | null = null;
  for (let frame = 0; frame < framesPerSecond; frame += 1) {
    // Time is worked out from the frame, 6.94 ms apart at 144 Hz, so no real second has to pass.
    // No result means that this frame reveals nothing.
    const next = nextTextRevealFrame(lastStepAt, (frame * 1000) / framesPerSecond);
    if (!next) continue;
    lastStepAt = next.frameAtMs;
    steps += 1;
  }
  return steps;
}

function timeToCut(text: string): number {
  // The cut is near the end, so the text before it should add nothing to the time.
  return timeOf(() => clampToSafeRevealBoundary(text, text.length - 2));
}

function countNewBlocks(): number {
  // One reader does both readings, so that it can hand back the blocks it already has.
  const read = createMarkdownReader();
  const parser = createAssistantMarkdownParser({ streaming: true });
  // Without the trailing blank line, the added word joins the last paragraph instead of beginning
  // a block of its own.
  const answer = "Some **words**, `code` and [a link](https://example.com).\n\n".repeat(200).trimEnd();
  const before = read(parser, answer).children;
  return read(parser, `${answer} More`).children.filter((block, index) => block !== before[index]).length;
}

/** What is opened and never closed, and code marks without an end. */
const hostile = [
  "<img ",
  "<img \"'",
  "<img a='\">",
  "<!--",
  "<details>",
  "<details></details>",
  "<a><img src=a>",
  "`",
  "`` `",
  "> ",
  " \n",
];

/** What nests, or asks for more than it says. */
const hostileMarks = [
  "*a **b ",
  "*_",
  "```\na\n```\n\n",
  "[",
  "![a](",
  "> ",
  "- ",
  `${"|a".repeat(99)}\n${"|-".repeat(99)}\n${"a\n".repeat(99)}\n`,
];

/**
 * The parser is shared, but each timed reading gets a new reader, so nothing read earlier can
 * shorten it.
 */
const assistantParser = createAssistantMarkdownParser({ streaming: true });

/** How many times as long the worst of them takes when its text is 8 times as long. */
function growth(patterns: readonly string[], length: number, read: (text: string) => unknown): number {
  // Work in step with the text gives about 8, work that grows with its square about 64. The bound
  // of 24 lies between.
  const timeToRead = (pattern: string, wanted: number) => {
    // The count of repeats is cut to a whole number, so a pattern must not be longer than the
    // wanted length, or the text would be empty. The table pattern has 597 letters and fits 3
    // times into 2000 and 26 times into 16,000.
    const text = pattern.repeat(wanted / pattern.length);
    return timeOf(() => read(text), 1);
  };
  return Math.max(...patterns.map((pattern) => timeToRead(pattern, 8 * length) / timeToRead(pattern, length)));
}

// Highlighting code and watching its parser both need the grammar, so this must stay above the
// rows.
await getLanguageForFile("ts")!.load();
/**
 * The family is one sign made of 8 code units, which makes the sentence 32 long: 3000 of them give
 * 96,000 and 3 give 96.
 */
const text = "Ein Satz mit 👩‍👩‍👧 und mehr. ";

export const rows: Row[] = [
  { name: "a code block mounted again: calls of its parser", figure: countParses(), bound: 0 },
  { name: "a letter more in 100 lines of code: lines to draw", figure: countNewLines(), bound: 1 },
  { name: "a word more in an answer of 200 blocks: blocks to draw", figure: countNewBlocks(), bound: 1 },
  {
    name: "finding HTML in hostile markdown: 8 times the text",
    figure: growth(hostile, 10_000, splitHtmlishMarkdown),
    bound: 24,
  },
  {
    name: "reading hostile markdown: 8 times the text",
    figure: growth(hostileMarks, 2000, (it) => createMarkdownReader()(assistantParser, it)),
    bound: 24,
  },
  { name: "streamed text on a display of 144 Hz: steps a second", figure: countRevealSteps(144), bound: 60 },
  {
    name: "cutting streamed text: 100 KB over 100 letters",
    figure: timeToCut(text.repeat(3000)) / timeToCut(text.repeat(3)),
    bound: 2,
  },
];
