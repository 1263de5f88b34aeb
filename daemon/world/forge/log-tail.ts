/** Enough to see why a job has failed, and not too much for the agent that gets it. */
const mostLines = 150;
const mostCharacters = 16_000;

/** The end of a job's log as plain text, up to its failure: after that a job only tidies up. */
export function readLogTail(log: string): { logTail: string; logTruncated: boolean } {
  const lines = log
    .replace(/^\uFEFF/, "")
    .trimEnd()
    .split("\n")
    .flatMap(tidyLine);
  const failure = lines.findLastIndex((line) => line.startsWith("##[error]"));
  const all = failure < 0 ? lines : lines.slice(0, failure + 1);
  const logTail = all.slice(-mostLines).join("\n").slice(-mostCharacters);
  return { logTail, logTruncated: logTail.length < all.join("\n").length };
}

/** Without its time, its colours and the marks of sections; of what was written over itself, what stood there last. */
function tidyLine(line: string): string[] {
  // eslint-disable-next-line no-control-regex
  const plain = line.replaceAll(/\u001B\[[\d;?]*[A-Za-z]/g, "").replace(/(?<!\r)\r+$/, "");
  const shown = plain.replace(/^\d{4}-\d\d-\d\dT[\d:.]+Z (\d\d[OE][ +])?/, "");
  const text = shown.slice(shown.lastIndexOf("\r") + 1);
  return /^section_(start|end):/.test(text) || (text === "" && shown !== "") ? [] : [text];
}
