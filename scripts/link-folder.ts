import { copyFileSync, linkSync, mkdirSync, readdirSync, readlinkSync, rmSync, symlinkSync } from "node:fs";
import { join } from "node:path";

/**
 * A copy of a folder of libraries that takes next to no room: both name the same files, until one of them gets others in
 * their place.
 */
export function linkFolder(from: string, to: string): void {
  rmSync(to, { recursive: true, force: true });
  linkInto(from, to);
}

function linkInto(from: string, to: string): void {
  mkdirSync(to, { recursive: true });
  for (const entry of readdirSync(from, { withFileTypes: true })) {
    const [source, copy] = [join(from, entry.name), join(to, entry.name)];
    if (entry.isDirectory()) linkInto(source, copy);
    else if (entry.isSymbolicLink()) symlinkSync(readlinkSync(source), copy);
    // npm writes its list anew without replacing the file.
    else if (entry.name === ".package-lock.json") copyFileSync(source, copy);
    else linkSync(source, copy);
  }
}
