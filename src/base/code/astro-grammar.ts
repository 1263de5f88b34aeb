/*
 * Parses an Astro page as two separate texts, TypeScript and HTML, and hangs both trees under one
 * node at their places in the whole. The time limit is kept within each part, as the outer parse
 * finishes in a single `advance`.
 */
import { NodeType, Parser, Tree, type Input, type PartialParse } from "@lezer/common";
import { parser as javascript } from "@lezer/javascript";
import { html } from "./html-grammar.ts";
import { parseInTime } from "./parse-in-time.ts";

const typescript = javascript.configure({ dialect: "ts jsx" });
const document = NodeType.define({ id: 0, name: "Astro", top: true });

/** The script between two lines of dashes at the top, and the page below it. */
function parseAstro(text: string): Tree {
  const front = /^---\r?\n([^]*?)^---[ \t]*\r?$/m.exec(text);
  // With the `m` flag the pattern can also match further down, where dashes open no script.
  if (front?.index !== 0) return parseInTime(html, text).tree;
  const scriptAt = text.indexOf("\n") + 1;
  const pageAt = front[0].length;
  const trees = [parseInTime(typescript, front[1]!).tree, parseInTime(html, text.slice(pageAt)).tree];
  // For "---\nlet c: D;\n---\n<b>a</b>" the script starts at 4 and the page at 17.
  return new Tree(document, trees, [scriptAt, pageAt], text.length);
}

class AstroParser extends Parser {
  override createParse(input: Input): PartialParse {
    return {
      parsedPos: 0,
      stoppedAt: null,
      stopAt() {},
      advance: () => parseAstro(input.read(0, input.length)),
    };
  }
}

export const astro = new AstroParser();
