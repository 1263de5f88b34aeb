/** The words of a name as code writes it: `read_file`, `web-search`, `agents.list`. */
export function splitNameIntoWords(name: string): string[] {
  return name.split(/[\s._-]+/).filter(Boolean);
}

export function capitalize(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** `read_file` as "Read file". */
export function toSentence(name: string): string {
  return capitalize(splitNameIntoWords(name).join(" ").toLowerCase());
}
