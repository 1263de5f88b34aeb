import { spawnSync } from "node:child_process";

/** Without a forge's own program the tests that need it are left out, and this says so. */
export function isInstalled(program: "gh" | "glab" | "tea"): boolean {
  const found = spawnSync(program, ["--version"]).status === 0;
  if (!found) console.warn(`The program "${program}" isn't installed: the tests that need it are left out.`);
  return found;
}
