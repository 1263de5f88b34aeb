/*
 * Settles a tail on drawn markdown and then offers it a longer text. Where the tail refuses,
 * `show` gives false and the leaf is handed an empty string.
 */
import { expect, test, vi } from "vitest";
import { TextTail } from "./text-tail";

test.each([
  ["It is **done, s", "It is **done, so far", "o far"],
  // All that follows makes something else of what is drawn.
  ["1. a\n2", "1. a\n2. b", null],
  ["See README", "See README.md", null],
  ["a", "a\nb", null],
  ["`a`", "`a` b", null],
])("where %j is drawn, of %j the tail shows %j", (drawn, text, shown) => {
  const leaf = vi.fn<(text: string) => void>();
  const tail = new TextTail();
  tail.attach(leaf);
  tail.settle(drawn);
  expect(tail.show(text)).toBe(shown !== null);
  expect(leaf).toHaveBeenLastCalledWith(shown ?? "");
});
