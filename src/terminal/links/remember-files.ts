import type { TerminalFileTarget } from "./terminal-file-links";

type Resolve = (text: string) => Promise<TerminalFileTarget | null>;

/** Programs name files that they are only about to write. */
const MISSING_FOR_MS = 5000;

/** Asks once for each file that is found, and now and then for one that is not. A failure counts as not found. */
export function rememberFiles(resolve: Resolve): Resolve {
  const files = new Map<string, { target: Promise<TerminalFileTarget | null>; askAgainAt: number }>();
  return (text) => {
    const known = files.get(text);
    if (known && Date.now() < known.askAgainAt) return known.target;
    const file = { target: resolve(text).catch(() => null), askAgainAt: Infinity };
    files.set(text, file);
    void file.target.then((target) => {
      if (!target) file.askAgainAt = Date.now() + MISSING_FOR_MS;
    });
    return file.target;
  };
}
