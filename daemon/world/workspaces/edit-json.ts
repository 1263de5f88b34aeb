import { dequal } from "dequal";
import { findNodeAtLocation, parseTree, type JSONPath } from "jsonc-parser";

type Container = Record<string, unknown> | unknown[];

/** The text with the content of `after`. What is the same keeps its formatting. Throws when it is no JSON. */
export function editJson(text: string, after: Container): string {
  const editor = new JsonEditor(text);
  change(editor, [], JSON.parse(text), after);
  // With a key that stands there twice, the first one would have been changed, and the last one counts.
  const isRight = dequal(JSON.parse(editor.text), JSON.parse(JSON.stringify(after)));
  return isRight ? editor.text : `${JSON.stringify(after, null, 2)}\n`;
}

function change(editor: JsonEditor, path: JSONPath, before: unknown, after: unknown): void {
  if (dequal(before, after)) return;
  const isSameKind = isContainer(before) && isContainer(after) && Array.isArray(before) === Array.isArray(after);
  if (!isSameKind) return editor.replace(path, after);
  const keyOf = (name: string) => (Array.isArray(before) ? Number(name) : name);
  const [old, next] = [new Map(Object.entries(before)), new Map(Object.entries(after))];
  // From the end, where a removal moves none of the others.
  for (const name of [...old.keys()].toReversed()) {
    if (next.get(name) === undefined) editor.remove(path, keyOf(name));
  }
  for (const [name, value] of next) {
    if (value === undefined) continue;
    if (old.has(name)) change(editor, [...path, keyOf(name)], old.get(name), value);
    else editor.add(path, Array.isArray(before) ? null : name, value);
  }
}

function isContainer(value: unknown): value is Container {
  return typeof value === "object" && value !== null;
}

/** Writes as the rest of the text is written. The library's own edits lay out the lines around, and can lose a comma. */
class JsonEditor {
  text: string;
  readonly #indent: string;
  readonly #lineEnd: string;

  constructor(text: string) {
    this.text = text;
    this.#indent = /^([ \t]+)\S/m.exec(text)?.[1] ?? "  ";
    this.#lineEnd = text.includes("\r\n") ? "\r\n" : "\n";
  }

  /** Takes one of the entries out of a list or a record. */
  remove(path: JSONPath, key: string | number): void {
    const { offset, length, children = [] } = this.#find(path);
    const index =
      typeof key === "number" ? key : children.findIndex(({ children: parts }) => parts?.[0]?.value === key);
    const [before, entry, after] = [children[index - 1], children[index]!, children[index + 1]];
    const start = before ? before.offset + before.length : after ? entry.offset : offset + 1;
    const end = before ? entry.offset + entry.length : after ? after.offset : offset + length - 1;
    this.#splice(start, end - start, "");
  }

  replace(path: JSONPath, value: unknown): void {
    const { offset, length } = this.#find(path);
    this.#splice(offset, length, this.#write(value, this.#indentAt(offset)));
  }

  /** Behind everything else in a list or a record. */
  add(path: JSONPath, name: string | null, value: unknown): void {
    const { offset, length, children = [] } = this.#find(path);
    const label = name === null ? "" : `${JSON.stringify(name)}: `;
    const end = offset + length;
    const last = children.at(-1);
    if (last && !this.text.slice(offset, end).includes("\n")) {
      return this.#splice(last.offset + last.length, 0, `, ${label}${JSON.stringify(value)}`);
    }
    const outer = this.#indentAt(offset);
    const line = `${this.#lineEnd}${outer}${this.#indent}`;
    const entry = `${line}${label}${this.#write(value, `${outer}${this.#indent}`)}`;
    if (last) this.#splice(last.offset + last.length, 0, `,${entry}`);
    else this.#splice(offset + 1, length - 2, `${entry}${this.#lineEnd}${outer}`);
  }

  #find(path: JSONPath) {
    const tree = parseTree(this.text);
    const node = tree && findNodeAtLocation(tree, path);
    if (!node) throw new Error(`There is no ${path.join(".")}.`);
    return node;
  }

  #write(value: unknown, indent: string): string {
    return JSON.stringify(value, null, this.#indent).replaceAll("\n", `${this.#lineEnd}${indent}`);
  }

  #indentAt(offset: number): string {
    return /^[ \t]*/.exec(this.text.slice(this.text.lastIndexOf("\n", offset) + 1))![0];
  }

  #splice(offset: number, length: number, piece: string): void {
    this.text = `${this.text.slice(0, offset)}${piece}${this.text.slice(offset + length)}`;
  }
}
