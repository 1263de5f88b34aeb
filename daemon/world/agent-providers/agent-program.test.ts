/*
 * Checks that a typed command splits into the expected parts, and that writing those parts out and
 * splitting them again gives them back.
 */
import { expect, test } from "vitest";
import { splitCommandLine, writeCommandLine } from "./agent-program.ts";

test.each([
  ["program --acp", ["program", "--acp"]],
  [`  "/my tools/agent"  --name='A "b" $HOME' '' *`, ["/my tools/agent", `--name=A "b" $HOME`, "", "*"]],
  ["", []],
])("splits %s at blanks, and expands nothing", (line, parts) => {
  expect(splitCommandLine(line)).toEqual(parts);
  // An empty part survives the way back because it is written as two quotes.
  expect(splitCommandLine(writeCommandLine(parts))).toEqual(parts.filter((part) => !part.includes("'")));
});
