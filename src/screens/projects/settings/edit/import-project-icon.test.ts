/*
 * Runs the icon import against a stubbed fetch that answers from a table of pages, so that nothing
 * goes over the network. One list of addresses must give the bytes of a picture in base64, the
 * other must be refused with an error whose message holds the given words.
 */
import { afterEach, expect, test, vi } from "vitest";
import { importProjectIconFromUrl } from "./import-project-icon";

const png = "\x89PNG picture";
/**
 * Makes one byte of each letter, since a text encoder would turn "\x89" into two bytes and the
 * picture would no longer be known by its start.
 */
const bytesOf = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));
const pages: Record<string, string> = {
  "https://site.test/a": `<html><link rel=icon href="javascript:alert(1)"><link rel=icon href="http://["><link href='/small.png' rel="shortcut icon">
    <link rel="apple-touch-icon" href="https://cdn.test/large.png?a=1&amp;b=2">`,
  "https://cdn.test/large.png?a=1&b=2": png,
  "https://plain.test/": "<!doctype html><svg>",
  "https://plain.test/favicon.ico": "\0\0\x01\0",
  "https://empty.test/": "words",
  "https://large.test/": png + "x".repeat(600_000),
  // Searched in one go, or the app would stand still.
  "https://endless.test/": "<link ".repeat(80_000),
};
vi.stubGlobal("fetch", async (url: string, { credentials }: RequestInit) => {
  if (credentials !== "omit") throw new Error("The site must not know who asks.");
  // An address that is not in the table gets a 404 without a body. For a page's icon that only
  // moves the search on, but for the typed address itself it ends the import.
  return new Response(pages[url] && bytesOf(pages[url]), { status: url in pages ? 200 : 404 });
});
afterEach(() => void vi.restoreAllMocks());

test.each([
  ["site.test/a", png],
  ["https://plain.test/", "\0\0\x01\0"],
])("%s has an icon", async (address, picture) => {
  expect(await importProjectIconFromUrl(address)).toEqual({ type: "upload", data: btoa(picture) });
});

test.each([
  ["file:///etc/passwd", "begins with http"],
  ["javascript:alert(1)", "begins with http"],
  ["https://empty.test/", "no picture"],
  ["https://large.test/", "512 KB"],
  ["https://endless.test/", "no picture"],
  ["https://gone.test", "Choose image"],
])("%s is refused with a sentence", async (address, sentence) => {
  vi.spyOn(console, "warn").mockReturnValue();
  await expect(importProjectIconFromUrl(address)).rejects.toThrow(sentence);
});
