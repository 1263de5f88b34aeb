import { readUrl } from "@/base/read-url";
import { isHttpUrl } from "@/base/http-url";

/** What a browser shows that was given no address. */
export const DEFAULT_BROWSER_URL = "https://example.com/";

const localHost = /^(localhost|\d{1,3}(\.\d{1,3}){3}|\[[\da-fA-F:.]+\])(:\d+)?($|[/?#])/;
const scheme = /^[a-z][a-z\d+.-]*:/i;

/** Makes an address of what someone has typed. It may still be one that no page is loaded from: see `isLoadableUrl`. */
export function normalizeBrowserUrl(value: unknown): string {
  const text = typeof value === "string" ? value.trim() : "";
  if (!text) return DEFAULT_BROWSER_URL;
  if (localHost.test(text)) return `http://${text}`;
  if (scheme.test(text)) return text;
  return text.startsWith("//") ? `https:${text}` : `https://${text}`;
}

/** Agents and hosts name addresses too, and must not reach files or scripts by them. */
export function isLoadableUrl(url: string): boolean {
  return isHttpUrl(url) || readUrl(url)?.href === "about:blank";
}
