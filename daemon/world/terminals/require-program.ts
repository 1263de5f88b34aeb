import { constants } from "node:fs";
import { access } from "node:fs/promises";
import { delimiter, resolve } from "node:path";
import { readCommandEnvironment } from "../command-environment.ts";

/** Throws when there is no such program: a pseudo-terminal would only end at once, without a reason. */
export async function requireProgram(command: string, cwd: string): Promise<void> {
  // There a program has many endings, and starting it fails by itself.
  if (process.platform === "win32") return;
  const folders = command.includes("/") ? [""] : (readCommandEnvironment()["PATH"] ?? "").split(delimiter);
  const tries = folders.map((folder) => access(resolve(cwd, folder, command), constants.X_OK));
  await Promise.any(tries).catch(() => {
    throw new Error(`There is no program "${command}" on this machine.`);
  });
}
