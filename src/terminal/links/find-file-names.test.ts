/*
 * Checks that file names are found at their right places even beside one enormous word.
 */
import { expect, test } from "vitest";
import { findFileNames } from "./find-file-names";

test("names of files are found with their places, also beside a picture that was printed as text", () => {
  const picture = "iVBORw0KGgo/AAAN+".repeat(20_000);
  const found = findFileNames(`src/a.ts:3 ${picture} ~/b-c/d.json`);
  expect(found.map(([name, ...rest]) => [name, ...rest])).toEqual([["src/a.ts:3"], ["~/b-c/d.json"]]);
  // "src/a.ts:3" has 10 characters and two blanks stand around the picture, hence 12. The place
  // holds because the picture is replaced by as many blanks.
  expect(found[1]!.index).toBe(picture.length + 12);
});
