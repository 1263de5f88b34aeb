import { MAX_CONTENT_WIDTH } from "@/ui/layout";
import { estimateAssistantMessageHeightFromCache as estimateFromImages } from "../images/image-metadata";
import { splitMarkdownBlocks } from "./split-markdown-blocks";

/** Above and below a message. */
export const MESSAGE_PADDING = 12;
export const BLOCK_GAP = 12;

const ESTIMATE_WIDTH = MAX_CONTENT_WIDTH - 16;
const CAPACITY = 1000;
/** The block stored last stands last. */
const heights = new Map<string, number>();

function hashMarkdownBlock(block: string): string {
  let hash = 2_166_136_261;
  for (let index = 0; index < block.length; index += 1) hash = Math.imul(hash ^ block.charCodeAt(index), 16_777_619);
  return `${block.length}:${(hash >>> 0).toString(36)}`;
}

export function createMarkdownBlockHeightKey({ block, width }: { block: string; width: number }): string | null {
  return Number.isFinite(width) && width > 0 && block ? `${Math.round(width)}:${hashMarkdownBlock(block)}` : null;
}

/** Remembers how high a block was drawn. Gives what it stored, and null for what cannot be a height. */
export function setAssistantMarkdownBlockHeight(drawn: { block: string; width: number; height: number }) {
  const key = createMarkdownBlockHeightKey(drawn);
  if (!key || !Number.isFinite(drawn.height) || drawn.height <= 0) return null;
  const height = Math.ceil(drawn.height);
  heights.delete(key);
  heights.set(key, height);
  if (heights.size > CAPACITY) heights.delete(heights.keys().next().value!);
  return height;
}

function estimateFromBlocks(text: string): number | null {
  const blocks = splitMarkdownBlocks(text);
  if (blocks.length === 0) return null;
  let sum = 2 * MESSAGE_PADDING + BLOCK_GAP * (blocks.length - 1);
  for (const block of blocks) {
    const height = heights.get(createMarkdownBlockHeightKey({ block, width: ESTIMATE_WIDTH })!);
    if (height === undefined) return null;
    sum += height;
  }
  return sum;
}

/** How high a reply will be in a window of full width; null while nothing is known of it. */
export function estimateAssistantMessageHeightFromCache(text: string): number | null {
  return estimateFromBlocks(text) ?? estimateFromImages(text);
}

export function clearAssistantMessageHeightEstimateCache(): void {
  heights.clear();
}
