import type { TerminalRestore } from "@/protocol/terminal-messages";
import type { TerminalSize } from "../size/terminal-size";

/** A viewer that can't set the size gets cells instead of output, which take far more room each. */
const MOST_LINES_LOOKING_ON = 1000;

/**
 * What the host is asked to show at first. A viewer that may set the terminal's size gets everything, also what lies
 * under a full-screen program. That comes without a size, so all others get a snapshot, which names the size it is
 * drawn in.
 */
export function resolveTerminalRestoreOptions({
  supportsTerminalRestoreModes,
  canClaimSize,
  size,
  scrollbackLines,
}: {
  supportsTerminalRestoreModes: boolean;
  canClaimSize: boolean;
  size: TerminalSize | null;
  scrollbackLines: number;
}): TerminalRestore | undefined {
  if (!supportsTerminalRestoreModes) return undefined;
  if (canClaimSize && size) return { mode: "full-snapshot", scrollbackLines, size };
  return { mode: "visible-snapshot", scrollbackLines: Math.min(scrollbackLines, MOST_LINES_LOOKING_ON) };
}
