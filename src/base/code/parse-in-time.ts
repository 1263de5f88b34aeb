import type { Parser, Tree, TreeFragment } from "@lezer/common";

/** In milliseconds. Code that makes no sense in its language can take a thousand times as long as other code. */
const LONGEST_PARSE = 300;

/** Reads as much of the code as there is time for. The rest is not in the tree. */
export function parseInTime(parser: Parser, code: string, known?: readonly TreeFragment[]) {
  const parsing = parser.startParse(code, known);
  const end = Date.now() + LONGEST_PARSE;
  let tree: Tree | null = null;
  while (!tree) {
    if (parsing.stoppedAt === null && Date.now() > end) parsing.stopAt(parsing.parsedPos);
    tree = parsing.advance();
  }
  return { tree, isWhole: parsing.stoppedAt === null };
}
