import { homedir } from "node:os";

/** Clients know "~" as a folder: the home of whoever runs this daemon. Paths in it then begin with "~" too. */
export function fromHome(cwd: string, path: string): [folder: string, path: string] {
  return cwd === "~" ? [homedir(), path.replace(/^~(?:[\\/]+|$)/, "") || "."] : [cwd, path];
}
