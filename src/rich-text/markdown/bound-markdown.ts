import type { MarkdownIt, StateBlock, StateCore, Token } from "markdown-it";
import { cutAccents } from "@/base/cut-accents";

/**
 * How deep elements may stand within one another. Deeper ones stay text, since nothing that is meant to be read goes
 * that deep.
 */
export const MAX_NESTING = 20;

/**
 * Keeps what a text turns into in proportion to the text, even if it was written to do harm: a page has only so much
 * room for elements within elements, and for the copies that a few letters can call for.
 */
export function boundMarkdown(parser: MarkdownIt): void {
  parser.core.ruler.before("normalize", "bound_accents", (state) => {
    state.src = cutAccents(state.src);
  });
  boundBlocks(parser);
  boundEmphasis(parser);
  boundTables(parser);
  boundReferences(parser);
  boundDrawing(parser);
}

function boundBlocks({ block: { ruler } }: MarkdownIt): void {
  // The parser's own bound loses the text beyond it. What no other rule takes is a paragraph.
  const paragraph = ruler.getRules("").at(-1)!;
  ruler.before("blockquote", "deep_block", (state, line, end, silent) => {
    return !silent && state.level >= MAX_NESTING && paragraph(state, line, end, silent);
  });
}

function boundEmphasis({ inline: { ruler2 } }: MarkdownIt): void {
  ruler2.after("emphasis", "deep_emphasis", ({ tokens }) => {
    let depth = 0;
    for (const token of tokens) {
      const { nesting, type, markup } = token;
      if (nesting === -1) depth -= 1;
      // Links stand in no other links.
      if (nesting !== 0 && depth >= MAX_NESTING && !type.startsWith("link_"))
        Object.assign(token, { type: "text", tag: "", nesting: 0, content: markup });
      if (nesting === 1) depth += 1;
    }
  });
}

const lineOf = ({ src, bMarks, eMarks }: StateBlock, line: number) => src.slice(bMarks[line], eMarks[line]);
const countCells = (line: string) => line.split("|").length;

/**
 * The parser fills up short rows with empty cells, so that a few letters could make thousands. A table therefore ends
 * where its empty cells outnumber its letters.
 */
function boundTables({ block: { ruler } }: MarkdownIt): void {
  let columns = 0;
  let spare = 0;
  const endsHere = (state: StateBlock, line: number, _end: number, silent: boolean) => {
    if (!silent || state.parentType !== "table") return false;
    if (state.tokens.at(-1)?.type === "thead_close") {
      const ruled = lineOf(state, line - 1);
      columns = countCells(ruled);
      spare = 2 * ruled.length;
    }
    const row = lineOf(state, line);
    spare += row.length - Math.max(0, columns - countCells(row));
    return spare < 0;
  };
  // Tables ask the rules that can end a quotation.
  ruler.after("table", "ragged_table", endsHere, { alt: ["blockquote"] });
}

/** An address that is written once can be used in thousands of places, each with a copy of it. */
function boundReferences({ core: { ruler } }: MarkdownIt): void {
  ruler.after("block", "bound_references", ({ env, src }) => {
    if (!env.references) return;
    let spare = 100_000 + 10 * src.length;
    env.references = new Proxy(env.references, {
      get(references, label) {
        const reference = references[label as string];
        spare -= reference ? reference.href.length + reference.title.length : 0;
        return spare < 0 ? undefined : reference;
      },
    });
  });
}

/** What takes longer to draw than a word or a cell, and how many times as long. */
const weights: Record<string, number> = { fence: 20, code_block: 20, link_open: 3, code_inline: 3, image: 3 };
const MAX_BLOCK_WEIGHT = 6000;
const MAX_TEXT_WEIGHT = 24_000;
/** No text of less than so many letters weighs too much. */
const LEAST_HEAVY_LENGTH = 1000;

function weigh(tokens: readonly Token[]): number {
  let weight = 0;
  for (const { type, nesting, hidden, children } of tokens) {
    if (nesting !== -1 && !hidden) weight += weights[type] ?? 1;
    if (children) weight += weigh(children);
  }
  return weight;
}

/** A paragraph that says the lines as they are written. */
function toPlainText({ src, Token: NewToken }: StateCore, from: number, to?: number): Token[] {
  const [open, inline, close] = [
    new NewToken("paragraph_open", "p", 1),
    new NewToken("inline", "", 0),
    new NewToken("paragraph_close", "p", -1),
  ];
  const text = new NewToken("text", "", 0);
  text.content = src.split("\n").slice(from, to).join("\n").trimEnd();
  Object.assign(inline, { content: text.content, children: [text] });
  return [open, inline, close];
}

/**
 * Thousands of cells, links or pieces of code would hold the page for many seconds. A block with so many shows as it is
 * written, and so does all that follows where the whole text has too many.
 */
function boundDrawing({ core: { ruler } }: MarkdownIt): void {
  ruler.push("bound_drawing", (state) => {
    const { tokens, src } = state;
    if (src.length < LEAST_HEAVY_LENGTH || weigh(tokens) <= MAX_BLOCK_WEIGHT) return;
    const drawn: Token[] = [];
    let total = 0;
    for (let start = 0, end = 0; start < tokens.length; start = end) {
      end = start + 1;
      if (tokens[start]!.nesting === 1) while (tokens[end++]!.level > 0);
      const block = tokens.slice(start, end);
      const [from, to] = block[0]!.map!;
      const weight = weigh(block);
      total += Math.min(weight, MAX_BLOCK_WEIGHT);
      if (total > MAX_TEXT_WEIGHT) {
        drawn.push(...toPlainText(state, from));
        break;
      }
      drawn.push(...(weight > MAX_BLOCK_WEIGHT ? toPlainText(state, from, to) : block));
    }
    state.tokens = drawn;
  });
}
