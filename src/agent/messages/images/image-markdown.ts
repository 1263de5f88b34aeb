/**
 * Gives a function that finds `mark` at or after a position. The positions must never go down: so the text is
 * searched only once, however many calls there are.
 */
function createFinder(text: string, mark: string): (from: number) => number {
  let found = -1;
  return (from) => {
    if (found < from) {
      found = text.indexOf(mark, from);
      if (found < 0) found = Infinity;
    }
    return found;
  };
}

/** Without a title, and without the angle brackets that let a path hold blanks. */
function normalizeSource(written: string): string | null {
  const whole = written.trim();
  const quote = whole.at(-1);
  const titleStart = quote === '"' || quote === "'" ? whole.lastIndexOf(quote, whole.length - 2) : -1;
  const isTitled = titleStart > 0 && /\s/.test(whole[titleStart - 1]!);
  const source = isTitled ? whole.slice(0, titleStart).trim() : whole;
  const isBracketed = source.startsWith("<") && source.endsWith(">");
  return (isBracketed ? source.slice(1, -1).trim() : source) || null;
}

/**
 * The sources of all images, in their order; the same one may come twice. A regular expression would take quadratic
 * time on a text in which many images begin and none ends.
 */
export function extractAssistantImageSources(text: string): string[] {
  const sources: string[] = [];
  const findLabelEnd = createFinder(text, "]");
  const findEnd = createFinder(text, ")");
  const findLineEnd = createFinder(text, "\n");
  const findAngleEnd = createFinder(text, ">");
  for (let start = text.indexOf("!["); start >= 0;) {
    const labelEnd = findLabelEnd(start);
    if (labelEnd === Infinity) break;
    let next = labelEnd + 1;
    const from = labelEnd + 2;
    if (text[labelEnd + 1] === "(") {
      const angleEnd = text[from] === "<" ? findAngleEnd(from) : Infinity;
      const isAngled = angleEnd > from + 1 && text[angleEnd + 1] === ")";
      const end = isAngled ? angleEnd + 1 : findEnd(from);
      if (isAngled || (end > from && end < findLineEnd(from) && end !== Infinity)) {
        const source = normalizeSource(text.slice(from, end));
        if (source) sources.push(source);
        next = end + 1;
      }
    }
    start = text.indexOf("![", next);
  }
  return sources;
}
