import { spawnSync } from "node:child_process";

/** Tests with a forge's own program are left out where it isn't installed, and vitest counts them as skipped. */
export function isInstalled(program: "gh" | "glab" | "tea"): boolean {
  return spawnSync(program, ["--version"]).status === 0;
}
