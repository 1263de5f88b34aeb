/*
 * Checks the change log parser and the date formatter against literal results: a table of heading
 * forms, then a document that mixes releases, sections and a block of code, then days and strings
 * that are no day.
 */
import { expect, test } from "vitest";
import { formatChangelogDate } from "./format-changelog-date";
import { parseChangelog } from "./parse-changelog";

const day = "2025-03-02";

test.each([
  [`[V1.4.0] - ${day}`, "1.4.0", day],
  [`1.4.0 (${day}) ##`, "1.4.0", day],
  [`[1.4.0-rc-1](https://example.org/a-b) – ${day}`, "1.4.0-rc-1", day],
  ["Unreleased", "Unreleased", ""],
  ["", "", ""],
])("the heading %j tells version and date", (heading, version, date) => {
  expect(parseChangelog(`## ${heading}`)).toEqual([{ version, date, sections: [] }]);
});

test("only headings outside of code make releases and sections", () => {
  // Four backticks open this block, so neither the three backticks nor the tildes close it, and
  // "## 0.9" stays text until the last line.
  const code = ["````", "```", "## 0.9", "~~~~", "````"];
  const lines = [
    "# What is new",
    "### Before all",
    "## 2.0",
    "",
    "Hello",
    "",
    "### Fixed ###",
    ...code,
    "##no heading",
    "### ##",
    "",
    "## 1.0",
  ];
  const sections = [
    { title: null, body: "Hello" },
    { title: "Fixed", body: [...code, "##no heading"].join("\n") },
  ];
  expect(parseChangelog(lines.join("\r\n"))).toEqual([
    { version: "2.0", date: "", sections },
    { version: "1.0", date: "", sections: [] },
  ]);
});

test("a day is the same in every time zone, and what is no day stays as it is written", () => {
  // The wording follows the device's language, so this expectation needs an American English
  // locale.
  expect(formatChangelogDate(day)).toBe("March 2, 2025");
  expect(["2025-3-2", "2025-13-01", "March"].map(formatChangelogDate)).toEqual(["2025-3-2", "2025-13-01", "March"]);
});
