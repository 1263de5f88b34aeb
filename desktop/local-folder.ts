import { stat } from "node:fs/promises";
import { extname, isAbsolute } from "node:path";

/**
 * Only a folder of this machine is opened. Its path comes from a page, and may be what a host elsewhere has said: that
 * must not start a program, nor reach for a share on the network.
 */
export async function requireLocalFolder(path: unknown): Promise<string> {
  const isLocal = typeof path === "string" && isAbsolute(path) && !/^[\\/]{2}/.test(path) && extname(path) !== ".app";
  if (!isLocal || !(await stat(path)).isDirectory()) throw new Error("This is no folder of this machine.");
  return path;
}
