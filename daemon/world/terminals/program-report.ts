import type { TerminalActivity } from "../../../src/protocol/terminal-records.ts";

/**
 * What a program says of itself to its terminal, by a sequence that draws nothing: `ESC ] 7501 ; … ESC \`. It holds
 * `state=…` and more such fields, with colons between them. Before, the program asks with a question mark whether its
 * terminal listens.
 */
export const reportSequence = 7501;
export const reportQuestion = "?";
export const reportAnswer = `\x1b]${reportSequence};?:states=idle,working,done,blocked,error:kinds=permission,question,auth\x1b\\`;

/** What a terminal wants its person for. */
export interface TerminalCall {
  reason: NonNullable<TerminalActivity["attentionReason"]>;
  /** For a notification. */
  text: string;
}

export interface ProgramReport {
  isWorking: boolean;
  call?: TerminalCall | undefined;
}

/** In characters, of the words that come along: those of a permission hold the whole command. */
const longestWords = 200;

const needs = new Map([
  ["permission", "Asks for your permission"],
  ["question", "Has a question"],
  ["auth", "Wants you to log in"],
]);

/** Nothing for what says nothing of the program as a whole. */
export function readReport(report: string): ProgramReport | undefined {
  if (readField(report, "id") !== undefined) return undefined; // It is about a part of the program's work.
  const words = readWords(report);
  const describe = (what: string) => (words ? `${what}: ${words}` : `${what}.`);
  switch (readField(report, "state")) {
    case "working":
      return { isWorking: true };
    case "blocked": {
      const text = describe(needs.get(readField(report, "kind") ?? "") ?? "Waits for you");
      return { isWorking: false, call: { reason: "needs_input", text } };
    }
    case "done":
      return { isWorking: false, call: { reason: "finished", text: describe("Finished working") } };
    case "error":
      return { isWorking: false, call: { reason: "finished", text: describe("Has stopped") } };
    case "idle":
    case "clear":
      return { isWorking: false };
    default:
      return undefined;
  }
}

const readField = (report: string, name: string) => new RegExp(`(?:^|:)${name}=([^:]*)`).exec(report)?.[1];

/** Any program can print a report, and so can any file that is shown: its words are a stranger's. */
function readWords(report: string): string {
  // Four letters hold three bytes, and a character has up to four of these.
  const encoded = readField(report, "msg")?.slice(0, longestWords * 8) ?? "";
  const text = Buffer.from(encoded, "base64").toString();
  const words = text
    .slice(0, longestWords)
    .replaceAll(/[\p{C}\s]+/gu, " ")
    .trim();
  return text.length > longestWords ? `${words}…` : words;
}
