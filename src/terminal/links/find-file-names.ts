const filePattern = /(?:[~\w@.+-]*\/)*[\w@+-][\w@.+-]*\.[a-z]\w{0,9}(?::\d+)?/gi;
const wordPattern = /[~\w@.+/-]+/g;
/** In characters. A longer word is data, such as a picture in base64, and the pattern above would take minutes for it. */
const LONGEST_NAME = 1000;

/** The words in a text that may name files, each with its place. */
export function findFileNames(text: string): RegExpExecArray[] {
  const names = text.replace(wordPattern, (word) => (word.length > LONGEST_NAME ? " ".repeat(word.length) : word));
  return [...names.matchAll(filePattern)];
}
