import { homedir } from "node:os";

/** People type "~" for their home, as they do in a shell. */
export const expandHome = (path: string): string => path.replace(/^~(?=[\\/]|$)/, () => homedir());

/** Clients know "~" as a folder: the home of whoever runs this daemon. Paths in it then begin with "~" too. */
export function fromHome(cwd: string, path: string): [folder: string, path: string] {
  return cwd === "~" ? [homedir(), path.replace(/^~(?:[\\/]+|$)/, "") || "."] : [cwd, path];
}
