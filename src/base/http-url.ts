import { readUrl } from "./read-url.ts";

/** True for an absolute http or https address. */
export function isHttpUrl(text: string): boolean {
  return /^https?:$/.test(readUrl(text)?.protocol ?? "");
}
