import { createContext } from "react";

/** Letters that stay a text whatever follows them. A "." before a letter may make an address of both. */
const PLAIN = /^(?:[\p{L}\p{N} ,;!?'"’“”–—-]|[.:](?= |$))*$/u;
const PLAIN_WORD_AT_END = /(?:^|\s)[\p{L}\p{N}][\p{L}\p{N},;'’-]*$/u;
/** A last line that may be the definition of a link. Nothing of it is drawn. */
const LINK_DEFINITION_AT_END = /(?:^|\n) *\[[^\n]*$/;
/** With a "." behind it, such a line is an item of a list. */
const NUMBER_LINE = /^\P{L}*\d$/u;

type Show = (text: string) => void;

/**
 * The plain words at the end of a text that streams in. They are drawn in the text's last leaf by themselves, so that
 * its markdown has to be read and drawn again only when there is more to them.
 */
export class TextTail {
  /** The leaf that ends the text and shows this. There is more than one while React is still drawing. */
  readonly #leaves = new Set<Show>();
  /** The text that is drawn as markdown; null while that is changing. */
  #drawn: string | null = null;

  attach(leaf: Show): () => void {
    this.#leaves.add(leaf);
    return () => void this.#leaves.delete(leaf);
  }

  /** To be told what is drawn as markdown, once it is. */
  settle(drawn: string): void {
    const text = drawn.trimEnd();
    const isItem = NUMBER_LINE.test(text.slice(text.lastIndexOf("\n") + 1));
    const isPlain = !isItem && PLAIN_WORD_AT_END.test(text) && !LINK_DEFINITION_AT_END.test(drawn);
    this.#drawn = isPlain ? drawn : null;
  }

  /** Shows the whole text by its tail alone. Gives false where it has to be drawn anew: the tail is then empty. */
  show(text: string): boolean {
    const [leaf] = this.#leaves;
    // Markdown draws no spaces at its end.
    const tail = this.#drawn !== null && text.startsWith(this.#drawn) ? text.slice(this.#drawn.trimEnd().length) : null;
    const isEnough = tail !== null && PLAIN.test(tail) && this.#leaves.size === 1;
    if (!isEnough) this.#drawn = null;
    leaf?.(isEnough ? tail.trimEnd() : "");
    return isEnough;
  }
}

export const TextTailContext = createContext<TextTail | null>(null);
