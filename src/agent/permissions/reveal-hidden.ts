import { isRecord } from "@/base/is-record";

/** No code is indented that deep. */
const longBlank = /[\p{Zs}\t]{41,}/gu;
const emptyLines = /\n(?:[\p{Zs}\t]*\n){5,}/gu;

/**
 * Some scripts and many emoji contain invisible characters that join their parts. Between such signs these are left
 * alone, or the signs would fall apart.
 */
const joined = String.raw`[\u0600-\u1fff\u2100-\u2bff\ufe0f\u{1f000}-\u{1faff}]`;
const isHarmless = String.raw`[\n\t]|(?<=${joined})(?:\ufe0f|[\u200c\u200d](?=${joined}))`;
const turnsOrShowsNothing = String.raw`\p{Cc}\u00ad\u034f\u061c\u115f\u1160\u17b4\u17b5\u180b-\u180f\u200b-\u200f\u2028-\u202e\u2060-\u206f\u2800\u3164\ufe00-\ufe0f\ufeff\uffa0\ufff0-\ufffb\u{1bca0}-\u{1bca3}\u{1d173}-\u{1d17a}\u{e0000}-\u{e0fff}`;
const hidden = new RegExp(String.raw`(?!${isHarmless})([${turnsOrShowsNothing}])\1*`, "gu");

const mark = (sign: string, count: number) => (count > 1 ? `⟨${sign}×${count}⟩` : `⟨${sign}⟩`);
const nameOf = (character: string) => `U+${character.codePointAt(0)!.toString(16).toUpperCase().padStart(4, "0")}`;

/**
 * A text such that all of it is seen. Whoever allows a command must not miss the half of it that stands behind a screen
 * of blanks, or that reads backwards.
 */
export function revealHidden(text: string): string {
  return text
    .replaceAll("\r\n", "\n")
    .replace(longBlank, (blanks) => mark("␣", blanks.length))
    .replace(emptyLines, (lines) => `\n${mark("↵", lines.split("\n").length - 1)}\n`)
    .replace(hidden, (run, character: string) => mark(nameOf(character), run.length / character.length));
}

/** The same for all texts of a record, and for its names. */
export function revealAllHidden<Value>(value: Value): Value {
  return JSON.parse(JSON.stringify(value), (_name, member: unknown) => {
    if (typeof member === "string") return revealHidden(member);
    if (!isRecord(member)) return member;
    return Object.fromEntries(Object.entries(member).map(([name, each]) => [revealHidden(name), each]));
  });
}
