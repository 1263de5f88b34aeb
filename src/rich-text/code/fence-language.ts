/** Words after an opening fence that are no file extension themselves. */
const FENCE_LANGUAGE_ALIASES = new Map([
  ["typescript", "ts"],
  ["javascript", "js"],
  ["shell", "sh"],
  ["console", "sh"],
  ["python", "py"],
  ["rust", "rs"],
  ["golang", "go"],
  ["c++", "cpp"],
  ["csharp", "cs"],
  ["c#", "cs"],
  ["objc", "m"],
  ["objective-c", "m"],
  ["markdown", "md"],
  ["elixir", "ex"],
]);

/** The language that a fence names: the first word of what follows its opening. */
export function getMarkdownFenceLanguage(info: string | null | undefined): string | null {
  return info?.trim().split(/\s/)[0]?.toLowerCase() || null;
}

/** The file extension whose grammar highlights the fence; one without a grammar is possible. */
export function fenceLanguageToExtension(language: string | null): string | null {
  const word = getMarkdownFenceLanguage(language)?.replace(/^\./, "");
  return word ? (FENCE_LANGUAGE_ALIASES.get(word) ?? word) : null;
}
