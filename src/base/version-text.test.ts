/*
 * Checks how two versions compare and how one is shown.
 */
import { expect, test } from "vitest";
import { formatVersionWithPrefix, isVersionMismatch } from "./version-text.ts";

test("versions differ only when both are known, with or without their v", () => {
  // A bare "v" leaves an empty text, which counts as unknown; "1.4" and "1.4.0" differ because
  // they are compared as texts.
  const pairs = [
    ["v1.4.0", "1.4.0 "],
    ["V1", "1"],
    ["v", "1"],
    [null, "1"],
    ["1.4", "1.4.0"],
  ] as const;
  expect(pairs.map(([one, other]) => isVersionMismatch(one, other))).toEqual([false, false, false, false, true]);
  expect([" 1.4.0", "v1", " ", null].map(formatVersionWithPrefix)).toEqual(["v1.4.0", "v1", "—", "—"]);
});
