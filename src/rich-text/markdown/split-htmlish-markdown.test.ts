/*
 * Follows HTML-like markdown through its stages: split into parts, grouped so that small images
 * stand beside text, and given sizes. The splitting cases compare whole lists of parts, so they
 * also fix which text between parts is kept or dropped.
 */
import { expect, test } from "vitest";
import { groupMarkdownParts } from "./group-markdown-parts";
import { resolveInlineImageSize, scaleToFlow } from "./image-size";
import { splitHtmlishMarkdown } from "./split-htmlish-markdown";

const text = (words: string) => ({ kind: "markdown", text: words });
const image = (src: string, more = {}) => ({ kind: "inlineImage", src, alt: "", ...more });

// Tags that are never closed stay text, and so do images without a source. A body of text alone
// comes without `bodyParts`; one with details inside has them. Of the sizes, "10px" is read as 10
// and "50%" is dropped. In the last case the blank line ends the paragraph, so the backtick before
// it opens no code and the image is found.
test.each<[string, unknown[]]>([
  ["a", [text("a")]],
  ["", [text("")]],
  ["a <!-- b\nc --> d <!-- e", [text("a  d <!-- e")]],
  [
    "a\n<DETAILS open>\n<summary>b <b>c</b> &amp; d</summary>\n\ne\n</DETAILS>\nf",
    [text("a\n"), { kind: "details", summary: "b c & d", body: "\n\ne\n" }, text("\nf")],
  ],
  [
    "<details>a<details>b</details></details>",
    [
      {
        kind: "details",
        summary: "",
        body: "a<details>b</details>",
        bodyParts: [text("a"), { kind: "details", summary: "", body: "b" }],
      },
    ],
  ],
  ['<details><summary>\r\n<img src="a"> b</summary>c</details>', [{ kind: "details", summary: "b", body: "c" }]],
  ["<details>a", [text("<details>a")]],
  ["a</details>", [text("a</details>")]],
  [`<img src='a?b=1&amp;c=2' alt="d > e" width=10px height="50%"/>`, [image("a?b=1&c=2", { alt: "d > e", width: 10 })]],
  ['<a href="a">\n<img src="b"></a> c', [image("b", { href: "a" }), text(" c")]],
  ['<a href="a">b</a> <img alt="c">', [text('<a href="a">b</a> <img alt="c">')]],
  // In a line of text an image stays in its place.
  ['| <img src="a b" alt="c|d"> |', [text("| ![c d](<a%20b>) |")]],
  ['a `b\n\n<img src="c">\n\n`', [text("a `b\n\n"), image("c"), text("\n\n`")]],
])("%j", (markdown, parts) => {
  expect(splitHtmlishMarkdown(markdown)).toEqual(parts);
});

// In the first case tildes do not close a fence of backticks, but a longer run of backticks does.
// In the second the fence is never closed and reaches to the end. In the last a single backtick
// does not end code that began with two.
test.each([
  '```html\n<img src="a">\n~~~\n````\n',
  '- ~~~\n  <img src="a">',
  '`<img src="a">`',
  '``a ` <img src="b">``',
])("code stays as it is: %j", (code) => {
  expect(splitHtmlishMarkdown(code)).toEqual([text(code)]);
});

const groups = (markdown: string) => groupMarkdownParts(splitHtmlishMarkdown(markdown));
const part = (it: unknown) => ({ kind: "part", part: it });

test("small images go beside the text of their line", () => {
  // The lead is the rest of the images' paragraph, with its second line; what comes after the
  // blank line is the rest.
  expect(groups('<img src="a"> <img src="b"> c\nd\n\ne\n\nf')).toEqual([
    { kind: "imageText", images: [image("a"), image("b")], lead: "c\nd", rest: "e\n\nf" },
  ]);
  // A blank line after the image, or a large width, keeps the two apart.
  expect(groups('<img src="a">\n\nb')).toEqual([part(image("a")), part(text("\n\nb"))]);
  expect(groups('<img src="a" width="600"> b')).toEqual([part(image("a", { width: 600 })), part(text(" b"))]);
});

test("sizes keep an image's proportions, and a line's height", () => {
  const natural = { width: 200, height: 100 };
  // A width of 50 is a quarter of 200, so the height is a quarter of 100.
  expect(resolveInlineImageSize({ explicit: { width: 50 }, natural })).toEqual({ width: 50, height: 25 });
  expect(resolveInlineImageSize({ explicit: { height: 50 }, natural })).toEqual({ width: 100, height: 50 });
  expect(resolveInlineImageSize({ explicit: { width: 1, height: 2 }, natural })).toEqual({ width: 1, height: 2 });
  expect(resolveInlineImageSize({ explicit: {}, natural })).toBe(natural);
  const sizeless = { width: 0, height: 0 };
  // Without a natural size there are no proportions to keep, and the height becomes half the
  // width.
  expect(resolveInlineImageSize({ explicit: { width: 100 }, natural: sizeless })).toEqual({ width: 100, height: 50 });
  // A height of 36 is halved to 18, and the width with it. Lower images are not enlarged.
  expect(scaleToFlow({ width: 100, height: 36 })).toEqual({ width: 50, height: 18 });
  expect(scaleToFlow({ width: 30, height: 7 })).toEqual({ width: 30, height: 7 });
});
