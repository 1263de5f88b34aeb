/*
 * Makes readable labels from ids and from what hosts call things. Both formatters split a text
 * into words and then put it in sentence case; they differ in the separators and in the one
 * thinking level with a fixed, translated name.
 */
import { i18n } from "@/i18n/i18n";

interface Named {
  id: string;
  label?: string | null;
}

/** "acceptEdits" and "HTTPServer" as the words that they are made of. */
function splitCompactLabel(text: string, separators: RegExp): string {
  // Case boundaries count only before sentenceCase lowers the letters: "HTTPServer_now" becomes
  // "HTTPServer now", "HTTP Server now" and at last "Http server now".
  return text
    .replaceAll(separators, " ")
    .replaceAll(/([a-z])([A-Z])/g, "$1 $2")
    .replaceAll(/([A-Z]+)([A-Z][a-z])/g, "$1 $2")
    .replaceAll(/\s+/g, " ")
    .trim();
}

function sentenceCase(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1).toLowerCase();
}

function formatControlLabel(text: string, separators: RegExp): string {
  return sentenceCase(splitCompactLabel(text.trim(), separators));
}

/** A host's own label keeps its hyphens. */
export function formatAgentModeLabel({ id, label }: Named): string {
  return formatControlLabel(label ?? id, label == null ? /[_-]+/g : /_+/g);
}

const compact = (text: string) => text.replaceAll(/[\s_-]/g, "").toLowerCase();

export function formatThinkingOptionLabel({ id, label }: Named): string {
  const source = label ?? id;
  // The id counts as well, so this level keeps its translated name whatever label a host gives it.
  if ([id, source].some((text) => compact(text) === "xhigh")) return i18n.t("agentControls.thinking.extraHigh");
  return formatControlLabel(source, /[_-]+/g);
}
