import { fromByteArray } from "base64-js";
import { isHttpUrl } from "@/base/http-url";
import { readUrl } from "@/base/read-url";
import { i18n } from "@/i18n/i18n";
import type { ProjectIconSource } from "@/protocol/project-records";

/** Hosts take no larger icon. */
export const MAX_ICON_BYTES = 512 * 1024;
const PATIENCE_MS = 10_000;

/** Takes the picture at an address, or the icon of the web site there. Fails with words for the person. */
export async function importProjectIconFromUrl(address: string): Promise<ProjectIconSource> {
  const url = /^[a-z][a-z\d+.-]*:(?!\d)/i.test(address) ? address : `https://${address}`;
  if (!isHttpUrl(url)) throw new Error(i18n.t("settings.project.edit.addressInvalid"));
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), PATIENCE_MS);
  try {
    const found = await read(url, abort.signal);
    if (isPicture(found.bytes)) return toSource(found);
    for (const icon of findIconAddresses(found)) {
      const picture = await read(icon, abort.signal).catch(() => null);
      if (picture && isPicture(picture.bytes)) return toSource(picture);
    }
  } catch (error) {
    if (error instanceof IconTooLargeError) throw error;
    console.warn("[ProjectIcon] The address could not be read.", error);
    throw new Error(i18n.t("settings.project.edit.addressUnreadable"), { cause: error });
  } finally {
    clearTimeout(timer);
    abort.abort();
  }
  throw new Error(i18n.t("settings.project.edit.noPicture"));
}

export class IconTooLargeError extends Error {
  constructor() {
    super(i18n.t("settings.project.edit.iconTooLarge"));
  }
}

interface Found {
  /** The address at which the icon was found in the end. */
  url: string;
  /** No more than an icon can have, and one to tell that there was more. */
  bytes: Uint8Array;
}

async function read(url: string, signal: AbortSignal): Promise<Found> {
  const response = await fetch(url, { signal, credentials: "omit", referrerPolicy: "no-referrer" });
  if (!response.ok || !response.body) throw new Error(`It answered with ${response.status}.`);
  const reader = response.body.getReader();
  const bytes = new Uint8Array(MAX_ICON_BYTES + 1);
  let length = 0;
  while (length < bytes.length) {
    const { done, value } = await reader.read();
    if (done) break;
    const piece = value.subarray(0, bytes.length - length);
    bytes.set(piece, length);
    length += piece.length;
  }
  void reader.cancel().catch(() => {});
  return { url: response.url || url, bytes: bytes.subarray(0, length) };
}

function toSource({ bytes }: Found): ProjectIconSource {
  if (bytes.length > MAX_ICON_BYTES) throw new IconTooLargeError();
  return { type: "upload", data: fromByteArray(bytes) };
}

/** Of the kinds that hosts take, by its first bytes: what a server says of it is often wrong. */
function isPicture(bytes: Uint8Array): boolean {
  const start = String.fromCharCode(...bytes.subarray(0, 1024));
  const isWebp = start.startsWith("RIFF") && start.startsWith("WEBP", 8);
  if (isWebp || ["\x89PNG", "\xff\xd8\xff", "\0\0\x01\0"].some((kind) => start.startsWith(kind))) return true;
  return /^\s*<(\?xml|svg|!--)/.test(start) && /<svg\b/i.test(start) && !/<html\b/i.test(start);
}

/** The icons that a page names, those for phones first, since they are the larger ones. */
function findIconAddresses({ url, bytes }: Found): string[] {
  const page = new TextDecoder().decode(bytes);
  // Up to the next "<" at most: a page full of unfinished links would hold up the app for many seconds.
  const links = (page.match(/<link\b[^<>]*>/gi) ?? []).flatMap((link) => {
    const [rel = "", href] = ["rel", "href"].map((name) => {
      const [, quoted, bare] = new RegExp(`\\s${name}\\s*=\\s*(?:["']([^"']*)["']|([^\\s>]+))`, "i").exec(link) ?? [];
      return quoted ?? bare;
    });
    return /\bicon\b/i.test(rel) && href ? [{ isLarge: /apple/i.test(rel), href: href.replaceAll("&amp;", "&") }] : [];
  });
  const sorted = links.toSorted((one, other) => Number(other.isLarge) - Number(one.isLarge));
  return [...sorted.map(({ href }) => href), "/favicon.ico"]
    .flatMap((href) => (readUrl(href) ? href : (readUrl(href, url)?.href ?? [])))
    .filter(isHttpUrl)
    .slice(0, 5);
}
