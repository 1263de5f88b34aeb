import { randomBytes } from "node:crypto";

/**
 * Agents say other things besides: warnings, remarks, that they can't help. So only what stands between two marks is the
 * answer. They are new for each question, so that nothing which a question shows can hold them.
 */
export interface AnswerMarks {
  start: string;
  end: string;
}

export function makeMarks(): AnswerMarks {
  const name = `answer-${randomBytes(3).toString("hex")}`;
  return { start: `<${name}>`, end: `</${name}>` };
}

/** The last one is named first: an agent that repeats the question then gives no answer by that. */
export function askForMarks({ start, end }: AnswerMarks): string {
  return `Give the text alone, without remarks. Write ${end} right after it, and ${start} right before it.`;
}

const refusal = /^(sorry|i['’]m (sorry|unable)|i (can(no|['’])t|am (sorry|unable)|won['’]t)|as an ai)\b/i;

/** Without the fence and the quotes that some put around it. Nothing without marks, and for a refusal between them. */
export function takeMarked(words: string, { start, end }: AnswerMarks): string | undefined {
  const to = words.lastIndexOf(end);
  const from = to < 0 ? -1 : words.lastIndexOf(start, to);
  if (from < 0) return undefined;
  const text = words
    .slice(from + start.length, to)
    .replaceAll("\r\n", "\n")
    .replaceAll(/(?![\t\n])\p{Cc}/gu, "") // With one of these, no program would take it.
    .trim();
  const unfenced = /^(`{3,})[^\n`]*\n([^]*?)\n?\1$/.exec(text)?.[2]?.trim() ?? text;
  const bare = /^(["'`])([^\n]+)\1$/.exec(unfenced)?.[2] ?? unfenced;
  return refusal.test(bare) ? undefined : bare;
}
