import type { StreamItem } from "@/session/timeline/stream-item";
import { extractAssistantImageSources } from "../../messages/images/image-markdown";
import { getAssistantImageMetadata, MIN_IMAGE_HEIGHT } from "../../messages/images/image-metadata";

const LINE_HEIGHT = 23;
/** In a column of full width. */
const LETTERS_PER_LINE = 105;
const LETTERS_PER_NARROW_LINE = 48;
const LETTER_WIDTH = 7.5;
const GAP = 12;

/** How high a row will be that has never been drawn. It only has to be about right: the scroll bar is all that shows it. */
export function estimateStreamItemHeight(item: StreamItem, isNarrow: boolean): number {
  const lettersPerLine = isNarrow ? LETTERS_PER_NARROW_LINE : LETTERS_PER_LINE;
  switch (item.kind) {
    case "assistant_message":
      return (
        GAP +
        countLines(item.text, lettersPerLine) * LINE_HEIGHT +
        estimateImageHeights(item.text, lettersPerLine * LETTER_WIDTH)
      );
    case "user_message":
      return (item.images ? 190 : 66) + countLines(item.text, lettersPerLine) * LINE_HEIGHT;
    case "notification":
      return 56;
    case "compaction":
      return 40;
    default:
      return 32;
  }
}

/** Of all images of a text; one that was never shown takes the room in which it loads. */
function estimateImageHeights(text: string, columnWidth: number): number {
  return extractAssistantImageSources(text).reduce((height, source) => {
    const known = getAssistantImageMetadata({ source });
    return height + (known ? Math.min(known.width, columnWidth) / known.aspectRatio : MIN_IMAGE_HEIGHT);
  }, 0);
}

function countLines(text: string, lettersPerLine: number): number {
  let lines = 0;
  for (let start = 0, end = 0; end < text.length; start = end + 1) {
    end = text.indexOf("\n", start);
    if (end < 0) end = text.length;
    lines += Math.max(1, Math.ceil((end - start) / lettersPerLine));
  }
  return Math.max(1, lines);
}
