import {
  MARKDOWN_COPY_ALIGN_ATTRIBUTE as ALIGN,
  MARKDOWN_COPY_IGNORE_ATTRIBUTE as IGNORE,
  MARKDOWN_COPY_LANGUAGE_ATTRIBUTE as LANGUAGE,
  MARKDOWN_COPY_LIST_START_ATTRIBUTE as LIST_START,
  MARKDOWN_COPY_TAG_ATTRIBUTE as TAG,
  MARKDOWN_COPY_UNWRAP_ATTRIBUTE as UNWRAP,
  MARKDOWN_LINE_END as LINE_END,
} from "./markdown-copy";
import type { createMarkdownWriter } from "./markdown-writer";

const tagged = (...tags: string[]) => tags.map((tag) => `[${TAG}="${tag}"]`).join();
const marked = `[${TAG}]`;
const toElement = (node: Node) => (node instanceof Element ? node : node.parentElement!);

/** The numbers of the items within `root` in which a selection begins, outermost first. */
function findStartNumbers(start: Element | null, root: Element): number[] {
  const item = start?.closest(tagged("li"));
  const list = item?.parentElement;
  if (!list || !root.contains(list)) return [];
  const outer = findStartNumbers(list, root);
  const first = list.getAttribute(LIST_START);
  return first === null ? outer : [...outer, Number(first) + [...list.children].indexOf(item)];
}

/** What is selected, within the list or the table that it is a piece of. */
function cloneSelected(range: Range, around: Element | null): HTMLElement {
  const root = document.createElement("div");
  root.append(range.cloneContents());
  let outer = around;
  while (outer?.matches(tagged("ol", "ul", "table", "thead", "tbody", "tr"))) {
    const shell = outer.cloneNode() as Element;
    shell.append(...root.childNodes);
    root.append(shell);
    outer = outer.parentElement!.closest(tagged("table", "thead", "tbody"));
  }
  return root;
}

/** Three clicks select up to where the next element begins: that one is there, and nothing in it. */
function removeEmptyEnd(root: HTMLElement): void {
  for (;;) {
    let end: ChildNode | null = root.lastChild;
    while (end?.lastChild) end = end.lastChild;
    const saysAll = end instanceof Element && end.matches(`img, ${tagged("hr", "br")}`);
    if (!end || end.textContent || saysAll) return;
    end.remove();
  }
}

/** Puts the elements in place that the drawn ones stand for, and leaves out what is there only to be seen. */
function restoreMarkup(root: HTMLElement): void {
  const each = (selector: string, change: (element: Element) => void) =>
    root.querySelectorAll(selector).forEach(change);
  each(`[${IGNORE}], button, [role="button"], svg, [aria-hidden="true"]`, (element) => element.remove());
  removeEmptyEnd(root);
  // Anywhere but in code, HTML takes the end of a line for a space.
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode())
    if (!text.parentElement?.closest(tagged("pre"))) text.nodeValue = text.nodeValue!.replaceAll("\n", LINE_END);
  each(`[${UNWRAP}], ${marked} :is(div, span):not(${marked})`, (element) => element.replaceWith(...element.childNodes));
  each(`:not(${marked})`, ({ attributes }) => {
    const looks = [...attributes].filter(({ name }) => !/^(href|src|alt|title)$/.test(name));
    for (const { name } of looks) attributes.removeNamedItem(name);
  });
  each(marked, (drawn) => {
    const element = document.createElement(drawn.getAttribute(TAG)!);
    const meaning = { start: LIST_START, align: ALIGN, lang: LANGUAGE };
    for (const [name, attribute] of Object.entries(meaning))
      if (drawn.hasAttribute(attribute)) element.setAttribute(name, drawn.getAttribute(attribute)!);
    element.append(...drawn.childNodes);
    drawn.replaceWith(element);
  });
}

/** Null where nothing but text is selected. */
function readMarkup(range: Range): HTMLElement | null {
  const common = toElement(range.commonAncestorContainer);
  const around = common.closest(marked);
  if (around?.matches(tagged("pre", "code"))) return null;
  const root = cloneSelected(range, around);
  if (!root.querySelector(marked)) return null;
  const lists = root.querySelectorAll(`[${LIST_START}]`);
  for (const [index, number] of findStartNumbers(toElement(range.startContainer), around ?? common).entries())
    lists[index]!.setAttribute(LIST_START, String(number));
  restoreMarkup(root);
  return root;
}

/**
 * What is selected in an answer is copied as the markdown that it was drawn from, and as HTML without the page's looks.
 * Gives back what ends it.
 */
export function installMarkdownCopy(): () => void {
  const ended = new AbortController();
  const { signal } = ended;
  let write: ReturnType<typeof createMarkdownWriter> | undefined;
  const prepare = async () => {
    if (getSelection()?.isCollapsed !== false) return;
    document.removeEventListener("selectionchange", prepare);
    try {
      write = (await import("./markdown-writer")).createMarkdownWriter();
    } catch {
      // The line was gone. The next selection tries again.
      document.addEventListener("selectionchange", prepare, { signal });
    }
  };
  const copy = (event: ClipboardEvent) => {
    const selection = getSelection();
    if (!write || event.defaultPrevented || selection?.isCollapsed !== false) return;
    const root = readMarkup(selection.getRangeAt(0));
    const markdown = root && write(root);
    // Where only a picture is selected, the browser copies it better.
    if (!markdown) return;
    event.clipboardData?.setData("text/html", root.innerHTML.replaceAll(LINE_END, "<br>"));
    event.clipboardData?.setData("text/plain", markdown);
    event.preventDefault();
  };
  // Copying can't wait for its code, so that comes with the first selection.
  document.addEventListener("selectionchange", prepare, { signal });
  document.addEventListener("copy", copy, { signal });
  return () => ended.abort();
}
