// Ruvak has put this file here. It tells Ruvak's terminals, and no others, whether Pi works or is done. It goes when
// "Enable terminal agent hooks" is switched off in the host's settings.
import { writeFileSync } from "node:fs";

function tell(state: string): void {
  try {
    if (process.env["RUVAK_TERMINAL"]) writeFileSync("/dev/tty", `\x1b]7501;state=${state}:app=pi\x1b\\`);
  } catch {
    // It runs without a terminal.
  }
}

export default function ruvakTerminal(pi: { on: (event: string, handle: () => void) => void }): void {
  pi.on("agent_start", () => tell("working"));
  pi.on("agent_end", () => tell("done"));
  pi.on("session_shutdown", () => tell("clear"));
}
