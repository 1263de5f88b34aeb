/*
 * Pins how a profile turns into the command line that a host starts. One table fills the sentinel
 * with typed text, the other shows which profiles get a prompt argument added. The last test
 * covers the choice of list and the icon.
 */
import { expect, test } from "vitest";
import {
  DEFAULT_TERMINAL_PROFILES,
  formatResolvedCommand,
  getTerminalProfileIcon,
  resolveTerminalProfiles,
  substitutePrompt,
} from "./terminal-profiles";

const prompt = "{{{prompt}}}";
const profile = (command: string, ...args: string[]) => ({ id: "own", name: "Own", command, args });

// Only an empty prompt drops arguments. "={{{prompt}}}" has no option name before its "=", so it
// stays as "=", and a lone space counts as a prompt. "$&" must come through literally, which a
// plain string replace would break.
test.each([
  ["opencode", [`--prompt=${prompt}`], "", "opencode"],
  ["opencode", [`--prompt=${prompt}`], "$& fix", "opencode --prompt=$& fix"],
  ["tool", [`x${prompt}`, `=${prompt}`, prompt], "", "tool x ="],
  ["tool", [`${prompt}/${prompt}`], " ", "tool  / "],
])("%s %j with the prompt %j", (command, args, text, line) => {
  expect(formatResolvedCommand(substitutePrompt(profile(command, ...args), text))).toBe(line);
});

// The first four rows gain what the built-in profile of the same program has, whatever the path,
// case or ".exe". The others stay as they are: a positional argument or a sentinel is there
// already, or the whole command is no known program.
test.each([
  ["/opt/bin/Claude", ["--model", "opus"], [prompt]],
  ["claude", ["--model", "--"], [prompt]],
  ["C:\\Tools\\CODEX.EXE", ["-m", "o3"], [prompt]],
  ["opencode", [], [`--prompt=${prompt}`]],
  ["claude", ["--", "hello"], []],
  ["codex", ["resume"], []],
  ["codex", [`-c=${prompt}`], []],
  ["claude --verbose", [], []],
  ["constructor", [], []],
])("a profile that starts %s %j gets %j for the prompt", (command, args, added) => {
  expect(resolveTerminalProfiles([profile(command, ...args)])[0]!.args).toEqual([...args, ...added]);
});

test("a host's own list takes the place of the built-in one, and icons follow the program", () => {
  // toBe asks for the very same array, so the built-in list isn't rebuilt on each call.
  expect(resolveTerminalProfiles(undefined)).toBe(DEFAULT_TERMINAL_PROFILES);
  expect(resolveTerminalProfiles([])).toEqual([]);
  expect(["cursor-agent", "bash", "constructor"].map((command) => getTerminalProfileIcon(profile(command)))).toEqual([
    "cursor",
    undefined,
    undefined,
  ]);
});
