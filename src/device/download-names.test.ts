/*
 * Cleans each raw name and then looks for a free one while the first two are taken, so one row
 * shows both the kept name and where the number goes.
 */
import { expect, test } from "vitest";
import { findFreeFileName, sanitizeDownloadFileName } from "./download-names";

test.each([
  ["a.txt", "a.txt", "a (2).txt"],
  [" x:y?.txt ", "x_y_.txt", "x_y_ (2).txt"],
  [".env", ".env", ".env (2)"],
  ["  ", "download", "download (2)"],
  ["..", "download", "download (2)"],
  ["\u0000.\n.", "download", "download (2)"],
  ["../..\\a.tar.gz", ".._.._a.tar.gz", ".._.._a.tar (2).gz"],
])("%j is kept as %s, and the third of that name as %s", (fileName, kept, third) => {
  const name = sanitizeDownloadFileName(fileName);
  // For "a.txt" this holds "a.txt" and "a (1).txt", which leaves "a (2).txt".
  const taken = new Set([name, findFreeFileName(name, (each) => each === name)]);
  expect([name, findFreeFileName(name, (each) => taken.has(each))]).toEqual([kept, third]);
});
