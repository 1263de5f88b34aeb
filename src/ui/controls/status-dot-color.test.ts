/*
 * Checks the dot colour of four buckets against the dark theme, both with and without
 * `showDoneAsInactive`.
 */
import { expect, test } from "vitest";
import { darkTheme } from "../theme/themes";
import { getStatusDotColor } from "./status-dot-color";

const { statusDotWarning, foregroundExtraMuted } = darkTheme.colors;

// Plain objects inherit `constructor`, so a bare lookup by key would find something there. The
// result has to be null.
test.each([
  ["needs_input", statusDotWarning, statusDotWarning],
  ["done", null, foregroundExtraMuted],
  ["constructor", null, null],
  [null, null, null],
])("%s is shown as %s, and as %s where inactive agents count", (bucket, color, withInactive) => {
  expect(getStatusDotColor({ theme: darkTheme, bucket })).toBe(color);
  expect(getStatusDotColor({ theme: darkTheme, bucket, showDoneAsInactive: true })).toBe(withInactive);
});
