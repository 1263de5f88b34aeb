import type { ChildProcess } from "node:child_process";
import { setTimeout as sleep } from "node:timers/promises";

/** How long a program that is stopped may tidy up, in milliseconds. */
const longestFarewell = 2000;

const endingWithDaemon = new Set<ChildProcess>();
let tell: (group: number, isThere: boolean) => void = () => {};

/** For somebody who ends them when the daemon is killed, and can't do so itself. */
export function tellOfGroups(listener: typeof tell): void {
  tell = listener;
}

function endThem(): void {
  for (const { pid } of endingWithDaemon) if (pid !== undefined) signalGroup(pid, "SIGKILL");
}

/**
 * Has a program that was started with `detached` end with the daemon, for when nobody has ended it before. Throws where
 * the daemon has so many files open that the program got no streams: nobody could listen to them then.
 */
export function endWithDaemon(leader: ChildProcess): void {
  const { pid } = leader;
  // The type promises them, but Node gives up before it makes any.
  if (!(leader.stdio as unknown)) {
    leader.on("error", () => {}); // It says the same once more, and would end the daemon.
    throw new Error("This host has as many files open as it may, and can't start a program now.");
  }
  if (pid === undefined) return; // Its error will say why.
  if (endingWithDaemon.size === 0) process.on("exit", endThem);
  endingWithDaemon.add(leader);
  tell(pid, true);
  leader.on("close", () => {
    tell(pid, false);
    endingWithDaemon.delete(leader);
    if (endingWithDaemon.size === 0) process.off("exit", endThem);
  });
}

/**
 * Ends a program that was started with `detached`, and everything that it has started: it leads a process group, by which
 * they can all be reached. `ended` is when its streams are closed.
 */
export async function endProcessGroup(leader: ChildProcess, ended: Promise<unknown>): Promise<void> {
  if (leader.pid === undefined) return;
  signalGroup(leader.pid, "SIGTERM");
  await Promise.race([ended, sleep(longestFarewell, undefined, { ref: false })]);
  signalGroup(leader.pid, "SIGKILL");
  for (const stream of leader.stdio) stream?.destroy(); // A process that left the group may keep them open.
}

function signalGroup(leader: number, signal: NodeJS.Signals): void {
  try {
    process.kill(-leader, signal);
  } catch {
    // No process of the group is left.
  }
}
