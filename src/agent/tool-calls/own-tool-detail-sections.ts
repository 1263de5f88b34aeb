import { isRecord } from "@/base/is-record";
import { parseJson } from "@/base/parse-json";
import { toSentence } from "./name-words";
import { RUVAK_FIELD_LABELS, RUVAK_TOOL_DETAIL_SPECS } from "./own-tool-detail-specs";
import { ravAvivaToolLeafName } from "./tool-name";

export interface DetailField {
  label: string;
  value: string;
}

export type RuvakToolDetailSection =
  | { kind: "prose"; title: string; text: string }
  | { kind: "fields"; title: string; fields: DetailField[] };

type JsonRecord = Record<string, unknown>;

/** What a call of one of the daemon's own tools asked for and got, to read; null for any other tool. */
export function buildRuvakToolDetailSections(
  toolName: string,
  input: unknown,
  output: unknown,
): RuvakToolDetailSection[] | null {
  const leafName = ravAvivaToolLeafName(toolName);
  if (!leafName) return null;
  const { promptField, inputOrder, outputFields } = RUVAK_TOOL_DETAIL_SPECS.get(leafName) ?? {};
  const prompt = promptField && isRecord(input) ? input[promptField] : undefined;
  const details = fieldsFromValue(input, { order: inputOrder, excluded: promptField });
  const result = fieldsFromValue(unwrapMcpResult(output), { order: outputFields, allowed: outputFields });
  const sections: RuvakToolDetailSection[] = [];
  if (prompt && typeof prompt === "string") sections.push({ kind: "prose", title: "Prompt", text: prompt });
  if (details.length > 0) sections.push({ kind: "fields", title: "Details", fields: details });
  if (result.length > 0) sections.push({ kind: "fields", title: "Result", fields: result });
  return sections;
}

interface EntryChoice {
  order?: string[];
  excluded?: string;
  allowed?: string[];
}

function fieldsFromValue(value: unknown, choice: EntryChoice): DetailField[] {
  if (value === null || value === undefined) return [];
  if (isRecord(value))
    return orderedEntries(value, choice).map(([key, member]) => ({
      label: humanizeKey(key),
      value: formatValue(member),
    }));
  const text = formatValue(value);
  return text ? [{ label: "Value", value: text }] : [];
}

/** The fields named in `order` come first, the others alphabetically behind them. */
export function orderedEntries(
  record: JsonRecord,
  { order = [], excluded, allowed }: EntryChoice,
): [key: string, value: unknown][] {
  const rank = (key: string) => (order.includes(key) ? order.indexOf(key) : order.length);
  return Object.entries(record)
    .filter(([key, value]) => value !== undefined && key !== excluded && (!allowed || allowed.includes(key)))
    .toSorted(([one], [other]) => rank(one) - rank(other) || one.localeCompare(other));
}

/** A tool server wraps what its tool gave back. */
function unwrapMcpResult(output: unknown): unknown {
  if (!isRecord(output)) return output;
  if (output["structuredContent"] !== undefined) return output["structuredContent"];
  const content = output["content"];
  const [only, ...others] = Array.isArray(content) ? (content as unknown[]) : [];
  if (!isRecord(only) || only["type"] !== "text" || others.length > 0) return output;
  const text = only["text"];
  return (typeof text === "string" ? parseJson(text) : null) ?? text;
}

/** Any JSON value to read. What lies inside another stands below it, two spaces further in. */
export function formatValue(value: unknown): string {
  if (value === null) return "None";
  if (value === undefined) return "";
  if (typeof value === "boolean") return value ? "Yes" : "No";
  if (typeof value !== "object") return `${value as string | number}`;
  const lines = Array.isArray(value)
    ? value.map((element) => `• ${formatInner(element)}`)
    : Object.entries(value)
        .filter(([, member]) => member !== undefined)
        .map(([key, member]) => `${humanizeKey(key)}: ${formatInner(member)}`);
  return lines.join("\n") || "None";
}

function formatInner(value: unknown): string {
  return formatValue(value).replaceAll("\n", "\n  ");
}

function humanizeKey(key: string): string {
  return RUVAK_FIELD_LABELS.get(key) ?? toSentence(key.replace(/([a-z0-9])([A-Z])/g, "$1 $2"));
}
