const mostLines = 8;

/** What can be given to a program, as its help lists it. */
const listed = /^\s*-|\S\s{2,}\S|^\s*$/;
const complaint =
  /\b(\w*error|fatal|panicked|unknown|unexpected|unrecognized|invalid|cannot|can't|could not|failed|no such|not found|denied|refused|required|missing)\b/i;
/** npm begins with codes, and ends with where its log lies. */
const npmComplaint = /^npm (?:error|ERR!) +(?!code|errno|syscall|path|dest)(\S.*)/m;
const help = /^\s*(usage|options|commands|positionals)\b.*:/im;

const findComplaint = (output: string) =>
  output.split("\n").findLast((each) => !listed.test(each) && complaint.test(each));

/** The line that says what is wrong, in what a program has written to the end. */
export function findReason(output: string): string | undefined {
  const line = npmComplaint.exec(output)?.[1] ?? findComplaint(output);
  if (line) return line.trim();
  return help.test(output) ? "It only shows its help, so it does not know what its command says." : undefined;
}

/**
 * The last lines of the output. A page of help is left out, and what stands above one counts only if it is a complaint.
 */
export function readLastLines(output: string): string {
  const start = output.search(help);
  if (start >= 0 && !findComplaint(output)) return "";
  const text = start < 0 ? output : output.slice(0, start);
  return text.trim().split("\n").slice(-mostLines).join("\n");
}
