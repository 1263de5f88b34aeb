import { createAssistantMarkdownParser } from "./markdown-parser";

/** What a text says of where a link leads that is written "[label]" there or elsewhere. */
export interface LinkDefinition {
  label: string;
  /** As it is written. */
  source: string;
}

const parser = createAssistantMarkdownParser().set({ linkify: false }).disable("inline");
const DEFINITION = /^ {0,3}\[((?:[^[\]\\]|\\.)+)\]:[ \t]*\S.*$/gm;
const none: readonly LinkDefinition[] = [];

const normalize = (text: string) => text.replace(/\s+/g, " ").toLowerCase();

/** Code has lines such as "[ERROR]: timeout", and they say nothing of links. */
function withoutCode(text: string): string {
  if (!/```|~~~/.test(text)) return text;
  const lines = text.split("\n");
  for (const { type, map } of parser.parse(text, {})) if (type === "fence" && map) lines.fill("", ...map);
  return lines.join("\n");
}

export function findLinkDefinitions(texts: readonly string[]): readonly LinkDefinition[] {
  // A quick look is enough for most texts: one that streams in is read again and again.
  const candidates = texts.filter((text) => text.includes("]:") && text.search(DEFINITION) >= 0);
  const found = candidates.flatMap((text) => [...withoutCode(text).matchAll(DEFINITION)]);
  if (found.length === 0) return none;
  return found.flatMap(([line, label]) => {
    const source = line.trim();
    // A note such as "[1]: as said above" is a text like any other.
    return parser.parse(source, {}).length === 0 ? [{ label: normalize(label!.trim()), source }] : [];
  });
}

/** The definitions that a part of a text refers to and does not hold itself. They are to be put in front of it. */
export function selectLinkDefinitions(text: string, definitions: readonly LinkDefinition[]): string {
  if (definitions.length === 0 || !text.includes("[")) return "";
  const words = normalize(text);
  const used = definitions.filter(({ label, source }) => words.includes(`[${label}]`) && !text.includes(source));
  return used.map(({ source }) => source).join("\n");
}
