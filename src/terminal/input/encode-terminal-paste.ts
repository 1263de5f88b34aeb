/** Every control character but the tab and the ends of lines. */
// oxlint-disable-next-line no-control-regex
const controls = /[\0-\x08\x0b\x0c\x0e-\x1f\x7f-\x9f]/g;

/**
 * Pasted text as a program gets it. Without control characters it can neither end the brackets early, after which the
 * rest would run as commands, nor press keys of its own.
 */
export function encodeTerminalPaste({ text, bracketedPaste }: { text: string; bracketedPaste: boolean }): string {
  const typed = text.replace(controls, "").replace(/\r?\n/g, "\r");
  return bracketedPaste ? `\x1b[200~${typed}\x1b[201~` : typed;
}
