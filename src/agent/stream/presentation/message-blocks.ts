import { findLinkDefinitions, selectLinkDefinitions } from "@/rich-text/markdown/link-definitions";
import type { AssistantMessageItem } from "@/session/timeline/stream-item";
import { createMarkdownBlockSplitter } from "../../messages/blocks/split-markdown-blocks";
import type { AssistantMessageBlock } from "./presented-item";

interface KnownMessage {
  message: AssistantMessageItem;
  split: (text: string) => string[];
  blocks: AssistantMessageBlock[];
}

/** The messages of one conversation in blocks. A block that stays the same stays the same object. */
export class MessageBlocks {
  /** By the lasting id, each message as it was last. */
  #known = new Map<string, KnownMessage>();

  of(message: AssistantMessageItem, id: string): AssistantMessageBlock[] {
    const before = this.#known.get(id);
    if (before?.message === message) return before.blocks;
    // It reads only the end of a text that grows.
    const split = before?.split ?? createMarkdownBlockSplitter();
    const texts = withTrailingRun(message.text, split(message.text));
    const firstIndex = findFirstIndex(message, texts.length, before);
    const definitions = findLinkDefinitions(texts);
    const blocks = texts.map((text, place): AssistantMessageBlock => {
      const blockIndex = firstIndex + place;
      const same = before?.blocks[blockIndex - before.blocks[0]!.blockIndex];
      const linkDefinitions = selectLinkDefinitions(text, definitions);
      const isSame = same?.text === text && same.linkDefinitions === linkDefinitions;
      if (isSame && isUpToDate(same, message, place === texts.length - 1)) return same;
      return { ...message, id: `${id}:block:${blockIndex}`, blockGroupId: id, blockIndex, text, linkDefinitions };
    });
    this.#known.set(id, { message, split, blocks });
    return blocks;
  }
}

/**
 * The last block ends as the message does, blank lines included: where code is still open, they belong to it. Those that
 * the block has itself must not count twice.
 */
function withTrailingRun(text: string, blocks: readonly string[]): string[] {
  const run = text.slice(findTrailingRun(text));
  const last = blocks.at(-1) ?? "";
  return [...blocks.slice(0, -1), last.slice(0, findTrailingRun(last)) + run];
}

/** Where the first line break stands after which nothing is written. */
function findTrailingRun(text: string): number {
  const lineBreak = text.indexOf("\n", text.trimEnd().length);
  return lineBreak < 0 ? text.length : lineBreak;
}

/** A message that an older page has made longer at its top is counted from its end. */
function findFirstIndex({ text }: AssistantMessageItem, count: number, before: KnownMessage | undefined): number {
  if (!before) return 0;
  const [{ blockIndex }] = before.blocks as [AssistantMessageBlock];
  const { text: textBefore } = before.message;
  const isLongerAtTop = text.length > textBefore.length && !text.startsWith(textBefore) && text.endsWith(textBefore);
  return isLongerAtTop ? blockIndex + before.blocks.length - count : blockIndex;
}

/** When and where a message ended is read of its last block alone. */
function isUpToDate(block: AssistantMessageBlock, message: AssistantMessageItem, isLast: boolean): boolean {
  const [cursor, latest] = [block.timelineCursor, message.timelineCursor];
  if (block.turnId !== message.turnId || cursor?.epoch !== latest?.epoch) return false;
  return !isLast || (cursor?.seq === latest?.seq && block.timestamp.getTime() === message.timestamp.getTime());
}
