/*
 * Parses PHP in one of two ways: as a page whose `Text` nodes are read as HTML, or as bare code.
 */
import { parseMixed, Parser, type Input, type TreeFragment } from "@lezer/common";
import { parser } from "@lezer/php";
import { html } from "./html-grammar.ts";

const page = parser.configure({
  wrap: parseMixed((node) => (node.type.isTop ? { parser: html, overlay: ({ name }) => name === "Text" } : null)),
});
const code = parser.configure({ top: "Program" });

/** Examples often leave out the tag that opens a file's code. */
class PhpParser extends Parser {
  override createParse(
    input: Input,
    fragments: readonly TreeFragment[],
    ranges: readonly { from: number; to: number }[],
  ) {
    // One `<?` anywhere makes it a page; `echo 'a';` has none and is read as code from its first
    // character.
    const language = input.read(0, input.length).includes("<?") ? page : code;
    return language.createParse(input, fragments, ranges);
  }
}

export const php = new PhpParser();
