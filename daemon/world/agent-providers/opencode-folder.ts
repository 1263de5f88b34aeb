import { homedir } from "node:os";
import { join } from "node:path";

/** Where OpenCode finds what its person has set for all projects. */
export function findOpenCodeFolder(environment: NodeJS.ProcessEnv): string {
  const settings = environment["XDG_CONFIG_HOME"] || join(environment["HOME"] || homedir(), ".config");
  return join(settings, "opencode");
}
