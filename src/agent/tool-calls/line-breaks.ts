export function stripLeadingLineBreaks(text: string): string {
  return text.replace(/^[\r\n]+/, "");
}

export function stripTrailingLineBreaks(text: string): string {
  // Without the look back, a run of line breaks within the text would be tried from each of them.
  return text.replace(/(?<![\r\n])[\r\n]+$/, "");
}
