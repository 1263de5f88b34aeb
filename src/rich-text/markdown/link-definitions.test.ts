/*
 * Checks that lines within fences, even an unclosed one, yield no definitions while one outside
 * does.
 */
import { expect, test } from "vitest";
import { findLinkDefinitions } from "./link-definitions";

test("a line of code does not say where a link leads", () => {
  const texts = ["- a\n  ```\n  [ERROR]: timeout\n  ```\n\nSources:\n[1]: /a", "~~~\n[b]: /b"];
  expect(findLinkDefinitions(texts)).toEqual([{ label: "1", source: "[1]: /a" }]);
});
