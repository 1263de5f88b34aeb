import { parseDocument, stringify } from "yaml";
import { isRecord } from "@/base/is-record";

export interface MarkdownPreviewDocument {
  /** What stands about the text in a block before it, to be shown as a table. */
  frontMatter: { key: string; value: string }[];
  body: string;
}

/** Two lines of dashes in a row are no block, whatever follows. */
const frontMatterBlock = /^\uFEFF?---[ \t]*\r?\n(?!---[ \t]*(?:\r?\n|$))([\s\S]*?)\r?\n---[ \t]*(?:\r?\n|$)/;
/** A few lines that refer to each other could otherwise become gigabytes. */
const MAX_ALIASES = 100;

/** Never fails: a block that makes no sense is text. */
export function parseMarkdownPreviewDocument(text: string): MarkdownPreviewDocument {
  const [block, yaml] = frontMatterBlock.exec(text) ?? [];
  const record = yaml === undefined ? null : parseFrontMatter(yaml);
  if (block === undefined || !record) return { frontMatter: [], body: text };
  const frontMatter = Object.entries(record).map(([key, value]) => ({ key, value: formatFrontMatterValue(value) }));
  return { frontMatter, body: text.slice(block.length) };
}

function parseFrontMatter(yaml: string): Record<string, unknown> | null {
  try {
    // A silent parser would also keep to itself that the block holds several documents, of which it reads the first.
    const document = parseDocument(yaml, { schema: "core", version: "1.2", logLevel: "error" });
    if (document.errors.length > 0) return null;
    const value: unknown = document.toJS({ maxAliasCount: MAX_ALIASES });
    return isRecord(value) ? value : null;
  } catch {
    return null;
  }
}

const isScalar = (value: unknown) => value === null || ["string", "number", "boolean"].includes(typeof value);

function formatFrontMatterValue(value: unknown): string {
  if (isScalar(value)) return String(value);
  if (Array.isArray(value) && value.every(isScalar)) return value.map(String).join(", ");
  return stringify(value).trim();
}
