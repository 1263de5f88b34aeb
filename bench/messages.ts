/*
 * Measures how the handling of an assistant's answer grows with its text: splitting it into blocks
 * as it streams, telling file names from other code, and finding images. The figures are counts or
 * ratios of two times taken on the same machine, so its speed largely cancels out. They are worked
 * out while the module loads, when the rows are built.
 */
import { extractAssistantImageSources } from "@/agent/messages/images/image-markdown";
import { createMarkdownBlockSplitter, splitMarkdownBlocks } from "@/agent/messages/blocks/split-markdown-blocks";
import { classifyAssistantFileLink, isFileLookingAssistantToken } from "@/agent/messages/links/file-link-grammar";
import { writeHandbook } from "../daemon/scripts/handbook.ts";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

const answer = writeHandbook((path) => `export const path = "${path}";\n`.repeat(20));
const step = 20;

/** On average, for every few letters more. */
function countBlocksToDraw(): number {
  // One splitter serves all steps, as it would for one streaming answer.
  const split = createMarkdownBlockSplitter();
  let before: string[] = [];
  let changed = 0;
  let steps = 0;
  for (let length = step; length < answer.length; length += step) {
    const blocks = split(answer.slice(0, length));
    // Blocks are strings, so this compares text at the same place. A step that only lengthens the
    // last block counts 1, one that also begins another counts 2.
    changed += blocks.filter((block, index) => block !== before[index]).length;
    before = blocks;
    steps += 1;
  }
  return changed / steps;
}

/** Its end, over and over: how much stands before it should not matter. */
function timeToGoOn(split: (text: string) => string[]): number {
  const start = performance.now();
  // Covers the last 400 steps, 8000 letters, so the answer has to be longer than that.
  for (let length = answer.length - 400 * step; length < answer.length; length += step) split(answer.slice(0, length));
  return performance.now() - start;
}

/**
 * Work in step with the text gives about 4, work that grows with its square about 16. The bound of
 * 8 lies between.
 */
const growth = (time: (length: number) => number) => time(16_000) / time(4000);

/** Whatever a path could begin or end with, and never does. */
const hostileCode = [" ", "a ", "/", "a/", ":1", "(1", "a line ", "line 1 ", "../", "#", ".", "a.", "-1"];
const hostileImages = ["![", "![]", "![](", "![](<", "![](<>", "![]('", "![](a ", "[!", "![](a)"];

function timeToClassify(pattern: string, length: number): number {
  // A broken count is cut off by repeat: "a line " has 7 letters, so 4000 becomes 571 repeats, or
  // 3997 letters.
  const text = `a${pattern.repeat(length / pattern.length)}x`;
  return timeOf(() => {
    classifyAssistantFileLink(text, { workspaceRoot: "/w" });
    isFileLookingAssistantToken(text);
  }, 1);
}

export const rows: Row[] = [
  { name: "an answer of 200 blocks streams in: blocks to draw a step", figure: countBlocksToDraw(), bound: 1.5 },
  {
    name: "splitting an answer as it goes on, over splitting it anew",
    figure: timeToGoOn(createMarkdownBlockSplitter()) / timeToGoOn(splitMarkdownBlocks),
    bound: 0.25,
  },
  {
    name: "telling whether hostile code names a file: 4 times the text",
    figure: Math.max(...hostileCode.map((it) => growth((length) => timeToClassify(it, length)))),
    bound: 8,
  },
  {
    name: "finding images in hostile markdown: 4 times the text",
    figure: Math.max(
      ...hostileImages.map((it) =>
        growth((length) => timeOf(() => extractAssistantImageSources(it.repeat(length / it.length)), 1)),
      ),
    ),
    bound: 8,
  },
];
