import { readFileSync } from "node:fs";
import type { IPty } from "@lydell/node-pty";

/** One that starts at login has a hyphen before its name. */
const shells = /^-?(?:.*\/)?(?:(?:ba|z|fi|da|k|c|tc|xon|pw)?sh|nu|elvish)$/;

/** Whether a terminal's shell waits for the next command, rather than for a program to end. Unknown on Windows. */
export function isShellInFront({ pid, process: name }: IPty): boolean {
  if (process.platform === "win32") return false;
  const [program = "", ...args] = readCommandInFront(pid) ?? [name];
  // A shell that runs a script is a program like any other.
  return shells.test(program) && args.every((arg) => arg.startsWith("-"));
}

/** Only Linux has this, elsewhere the program's name has to do. */
function readCommandInFront(pid: number): string[] | undefined {
  try {
    // The program's name comes first, and may itself hold blanks and brackets.
    const facts = readFileSync(`/proc/${pid}/stat`, "utf8").split(") ").at(-1)!.split(" ");
    const leader = facts[5];
    return readFileSync(`/proc/${leader}/cmdline`, "utf8").split("\0").filter(Boolean);
  } catch {
    return undefined;
  }
}
