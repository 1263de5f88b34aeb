/** What ends above this line, so far below the view's top, has been read. */
const READING_LINE = 10;

interface Mark {
  element: Element;
  /** Below the content's top. */
  offset: number;
}

/** Where what is being read stands within the content, so that it can be held there while anything around it changes. */
export class ReadingPlace {
  readonly #list: HTMLElement;
  readonly #content: HTMLElement;
  /** What is read first of all, then what it can be told by when that is gone. */
  #marks: Mark[] = [];

  constructor(list: HTMLElement, content: HTMLElement) {
    this.#list = list;
    this.#content = content;
  }

  /**
   * Remembers where the rows in view stand, and gives them. Where `first` is given, the place is held by that element
   * rather than by a row. `owed` is the fraction of a pixel by which an earlier correction fell short, since views
   * scroll by whole pixels.
   */
  remember(owed = 0, first?: Element): HTMLElement[] {
    const top = this.#content.getBoundingClientRect().top + owed;
    const rows = this.getSeenRows();
    const elements = findMarks(rows, this.#list.getBoundingClientRect());
    if (first) elements.unshift(first);
    this.#marks = elements.map((element) => ({ element, offset: element.getBoundingClientRect().top - top }));
    return rows;
  }

  /** How much further down in the content it stands by now. */
  getShift(): number {
    const mark = this.#marks.find(({ element }) => element.getClientRects().length > 0);
    if (!mark) return 0;
    return mark.element.getBoundingClientRect().top - this.#content.getBoundingClientRect().top - mark.offset;
  }

  /**
   * The rows that can be seen, the one that is being read first. Where a question below the last row fills the view,
   * it is that last row alone.
   */
  getSeenRows(): HTMLElement[] {
    const view = this.#list.getBoundingClientRect();
    const { children } = this.#content;
    const rows: HTMLElement[] = [];
    for (let index = findChildBelow(children, view.top + READING_LINE); index < children.length; index += 1) {
      const child = children[index]!;
      const { top, height } = child.getBoundingClientRect();
      if (top >= view.bottom) break;
      if (height > 0 && isRow(child)) rows.push(child);
    }
    if (rows.length > 0) return rows;
    let last = this.#content.lastElementChild;
    while (last && !isRow(last)) last = last.previousElementSibling;
    return last && isAbove(last, view) ? [last] : [];
  }
}

/** The first that ends below a line. They stand one below the other, and hardly any of them is looked at. */
function findChildBelow(children: HTMLCollection, line: number): number {
  let [low, high] = [0, children.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (children[middle]!.getBoundingClientRect().bottom > line) high = middle;
    else low = middle + 1;
  }
  return low;
}

function isAbove(row: Element, view: DOMRect): boolean {
  return row.getBoundingClientRect().bottom <= view.top + READING_LINE;
}

export function isRow(element: Element): element is HTMLElement {
  return element.hasAttribute("data-history-row-id");
}

/**
 * The reader is at the first row that begins in the upper half of the view. Where one long row fills it, the reader is
 * somewhere within.
 */
function findMarks(rows: readonly Element[], view: DOMRect): Element[] {
  const [first, ...others] = rows;
  if (!first || first.getBoundingClientRect().top >= view.top) return [...rows];
  if (isAbove(first, view)) return [first.nextElementSibling ?? first, first];
  const next = others[0]?.getBoundingClientRect().top ?? Infinity;
  if (next < view.top + view.height / 2) return [...others, first];
  return [findWithin(first, view.top) ?? first, ...others, first];
}

/** The first part of an element that begins below the given line; of a single long text, the text. */
function findWithin(element: Element, line: number): Element | undefined {
  // An element with a scroll bar of its own is taken as a whole: its parts do not move with the view.
  if (element.scrollHeight > element.clientHeight && element.clientHeight > 0) return undefined;
  for (const child of element.children) {
    const { top, bottom, height } = child.getBoundingClientRect();
    if (height === 0 || bottom <= line) continue;
    return top >= line ? child : (findWithin(child, line) ?? child);
  }
  return undefined;
}
