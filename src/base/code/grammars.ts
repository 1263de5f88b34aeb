import type { Parser } from "@lezer/common";
import { Listeners } from "../listeners.ts";

/** Told whenever one more grammar is there. */
export const grammarLoaded = new Listeners();

/** A language whose grammar is fetched when something in it is first shown. */
export class Language {
  /** Null until the grammar is there. */
  parser: Parser | null = null;
  readonly #fetch: () => Promise<Parser>;
  #loading: Promise<void> | null = null;

  constructor(fetch: () => Promise<Parser>) {
    this.#fetch = fetch;
  }

  /** Never rejects: without its grammar, code is shown plain. The next call after a failure tries again. */
  load(): Promise<void> {
    this.#loading ??= this.#fetch()
      .then((parser) => {
        this.parser = parser;
        grammarLoaded.call();
      })
      .catch((error: unknown) => {
        this.#loading = null;
        console.warn("[Highlighting] A grammar could not be loaded", error);
      });
    return this.#loading;
  }
}

const javascript = (dialect?: string) => async () => (await import("@lezer/javascript")).parser.configure({ dialect });

async function streamed(mode: Promise<import("@codemirror/language").StreamParser<unknown>>): Promise<Parser> {
  const [{ StreamLanguage }, { tags }, parser] = await Promise.all([
    import("@codemirror/language"),
    import("@lezer/highlight"),
    mode,
  ]);
  // `StreamLanguage` knows the token name "error" only where it stands alone. For blanks at the end of a line the diff
  // grammar says "error inserted", and without this table that would log a warning about an unknown name.
  return StreamLanguage.define({ ...parser, tokenTable: { error: tags.invalid } }).parser;
}

const grammars: [extensions: string, fetch: () => Promise<Parser>][] = [
  ["js", javascript()],
  ["jsx", javascript("jsx")],
  ["ts", javascript("ts")],
  ["tsx", javascript("ts jsx")],
  ["mjs cjs", javascript()],
  ["c h cc cpp cxx hpp hxx m mm", async () => (await import("@lezer/cpp")).parser],
  ["json", async () => (await import("@lezer/json")).parser],
  ["css scss", async () => (await import("@lezer/css")).parser],
  ["html htm", async () => (await import("./html-grammar.ts")).html],
  ["svelte", async () => (await import("@replit/codemirror-lang-svelte")).svelteLanguage.parser],
  ["astro", async () => (await import("./astro-grammar.ts")).astro],
  ["xml", async () => (await import("@lezer/xml")).parser],
  ["java", async () => (await import("@lezer/java")).parser],
  ["py", async () => (await import("@lezer/python")).parser],
  ["go", async () => (await import("@lezer/go")).parser],
  ["php", async () => (await import("./php-grammar.ts")).php],
  ["yaml yml", async () => (await import("@lezer/yaml")).parser],
  ["rs", async () => (await import("@lezer/rust")).parser],
  ["swift", () => streamed(import("@codemirror/legacy-modes/mode/swift").then(({ swift }) => swift))],
  ["dart", () => streamed(import("@codemirror/legacy-modes/mode/clike").then(({ dart }) => dart))],
  ["cs", async () => (await import("@replit/codemirror-lang-csharp")).csharpLanguage.parser],
  ["nix", async () => (await import("@replit/codemirror-lang-nix")).nixLanguage.parser],
  ["ex exs", async () => (await import("codemirror-lang-elixir")).elixirLanguage.parser],
  ["sh bash zsh", () => streamed(import("@codemirror/legacy-modes/mode/shell").then(({ shell }) => shell))],
  ["diff patch", () => streamed(import("@codemirror/legacy-modes/mode/diff").then(({ diff }) => diff))],
  ["md mdx", async () => (await import("./markdown-grammar.ts")).markdown],
];

const LANGUAGE_BY_EXTENSION = new Map(
  grammars.flatMap(([extensions, fetch]) => {
    const language = new Language(fetch);
    return extensions.split(" ").map((extension) => [extension, language] as const);
  }),
);

export function getSupportedExtensions(): string[] {
  return [...LANGUAGE_BY_EXTENSION.keys()];
}

/** By what follows the name's last dot, or by the whole name when it has none. */
export function getLanguageForFile(fileName: string): Language | null {
  return LANGUAGE_BY_EXTENSION.get(fileName.slice(fileName.lastIndexOf(".") + 1).toLowerCase()) ?? null;
}

/** Null also while the grammar is still on its way. */
export function getParserForFile(fileName: string): Parser | null {
  return getLanguageForFile(fileName)?.parser ?? null;
}

/** True when there is a grammar, fetched or not. */
export function isLanguageSupported(fileName: string): boolean {
  return getLanguageForFile(fileName) !== null;
}
