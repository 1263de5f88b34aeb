import Parser, { type MarkdownIt } from "markdown-it";

/** HTML in the text stays text. */
export function createMarkdownParser({ linkify }: { linkify: boolean }): MarkdownIt {
  return new Parser({ linkify });
}

/** For what agents write: they also link to files on their machine. */
export function createAssistantMarkdownParser(): MarkdownIt {
  const parser = createMarkdownParser({ linkify: true });
  const isValid = parser.validateLink.bind(parser);
  parser.validateLink = (url) => /^\s*file:\/\//i.test(url) || isValid(url);
  return parser;
}
