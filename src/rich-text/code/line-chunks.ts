import { isWeb } from "@/device/platform";

/** A text element a line would make long files slow, one for all of them too high for a phone to draw. */
export const LINES_PER_CHUNK = 100;

export interface LineChunk<Line> {
  /** Where its first line stands. */
  start: number;
  lines: Line[];
}

/** Lines to draw in one text element each, never two kinds in one. */
export function chunkLines<Line>(lines: Line[], kindOf?: (line: Line) => unknown): LineChunk<Line>[] {
  const chunks: LineChunk<Line>[] = [];
  for (const [index, line] of lines.entries()) {
    const last = chunks.at(-1);
    if (last && last.lines.length < LINES_PER_CHUNK && kindOf?.(last.lines[0]!) === kindOf?.(line))
      last.lines.push(line);
    else chunks.push({ start: index, lines: [line] });
  }
  return chunks;
}

/** To stand behind a text element's last line: without it a page gives that line no height when it is empty. */
export const LAST_LINE_END = isWeb ? "\n" : "";
