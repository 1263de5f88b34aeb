/*
 * Compares the short counts with what `Intl` writes, and checks how a header's width is shared
 * between name and directory.
 */
import { expect, test } from "vitest";
import { allocateDiffHeaderTextWidths } from "./diff-file-header";
import { formatDiffCount } from "./format-diff-count";

test("counts are as short as in English", () => {
  const short = new Intl.NumberFormat("en-US", { notation: "compact", maximumFractionDigits: 1 });
  // 999_950 skips a unit: in thousands its tenths round up to 10,000, so the loop goes on and
  // gives 1m.
  const counts = [0, 7, 999, 1000, 1049, 1050, 1150, 1234, 15_000, 99_949, 99_950, 999_949, 999_950, 1_000_000, 2.5e12];
  expect(counts.map(formatDiffCount)).toEqual(counts.map((count) => short.format(count).toLowerCase()));
});

// A name of 60 and the gap of 4 leave 36 of 100. After a name of 98 the rest would be -2, and
// counts as 0.
test.each([
  [100, 120, 50, 100, 0],
  [100, 60, 50, 60, 36],
  [100, 98, 50, 98, 0],
  [-5, 60, 50, 0, 0],
])("of %i points a name of %i and a directory of %i get %i and %i", (available, nameWidth, directoryWidth, ...got) => {
  const { name, directory } = allocateDiffHeaderTextWidths({ available, nameWidth, directoryWidth });
  expect([name, directory]).toEqual(got);
});
