import { mkdir, rm } from "node:fs/promises";
import { connect } from "node:net";
import { join } from "node:path";
import { z } from "zod";
import { StartRefusal } from "./start-refusal.ts";
import { JsonFile } from "./world/json-file.ts";

const HolderSchema = z.object({ pid: z.number(), address: z.string(), port: z.number() });

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM"; // it runs, as another user
  }
}

function answers(port: number, host: string): Promise<boolean> {
  return new Promise((resolve) => {
    const line = connect(port, host);
    const end = (isThere: boolean) => {
      line.destroy();
      resolve(isThere);
    };
    line
      .setTimeout(1000, () => end(true))
      .on("connect", () => end(true))
      .on("error", () => end(false));
  });
}

/**
 * Two daemons would write over each other's data: the second one fails here. A daemon that was killed leaves its note
 * behind, and its process number may be another program's by now, so both that and the port have to be in use. This
 * daemon listens already, and in a container it often has the number of the one before: it must not take itself for that
 * one. Gives what lets go of the data.
 */
export async function lockData(home: string, address: string, port: number): Promise<() => Promise<void>> {
  const path = join(home, "running.json");
  const file = new JsonFile(path, HolderSchema);
  const holder = await file.read().catch(() => undefined);
  const isOwnPort = holder?.port === port && (holder.address === address || holder.pid === process.pid);
  if (holder && !isOwnPort && isRunning(holder.pid) && (await answers(holder.port, holder.address)))
    throw new StartRefusal(
      `another one, on port ${holder.port}, is at work on the data in ${home}. Use that one, or choose another folder with RUVAK_HOME.`,
    );
  await mkdir(home, { recursive: true }).catch((cause: Error) => {
    throw new StartRefusal(cause.message, { cause });
  });
  // On a full disk people need the daemon to make room.
  await file.write({ pid: process.pid, address, port }).catch((error: unknown) => console.error("[Daemon]", error));
  return () => rm(path, { force: true });
}
