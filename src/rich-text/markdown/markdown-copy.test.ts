/*
 * Checks the data sets for code blocks, ordered lists and table cells, and the expression that
 * trims line breaks at the end.
 */
import { expect, test } from "vitest";
import {
  markdownCopyCodeBlockDataSet,
  markdownCopyOrderedListDataSet,
  markdownCopyTableCellDataSet,
  TRAILING_CODE_LINE_BREAKS,
} from "./markdown-copy";

// The last row gets no alignment, because the property's name must begin the style or follow a
// semicolon.
test.each([
  [markdownCopyCodeBlockDataSet(" Type Script "), { ruvakMarkdownTag: "pre", ruvakMarkdownLanguage: "Type" }],
  [markdownCopyCodeBlockDataSet(" "), { ruvakMarkdownTag: "pre" }],
  [markdownCopyOrderedListDataSet(), { ruvakMarkdownTag: "ol", ruvakMarkdownListStart: "1" }],
  [markdownCopyOrderedListDataSet(5), { ruvakMarkdownTag: "ol", ruvakMarkdownListStart: "5" }],
  [
    markdownCopyTableCellDataSet("td", "color: red; text-align : CENTER"),
    { ruvakMarkdownTag: "td", ruvakMarkdownAlign: "center" },
  ],
  [markdownCopyTableCellDataSet("th", "x-text-align: left"), { ruvakMarkdownTag: "th" }],
])("%j", (dataSet, expected) => {
  expect(dataSet).toEqual(expected);
});

test("only what follows the last line that says something is cut off", () => {
  // The match begins at the "\r", so the two spaces after "b" stay.
  expect("a\n\nb  \r\n \t\n".replace(TRAILING_CODE_LINE_BREAKS, "")).toBe("a\n\nb  ");
});
