import { git, type GitOptions } from "./git.ts";

/**
 * Runs git for a mere look at the files. A repository can name programs that git starts while it compares them, and
 * opening a folder must not be enough to run them. Filters of the user's own settings still run.
 */
export async function lookWithGit(cwd: string, args: readonly string[], options: GitOptions = {}): Promise<string> {
  const settings = [["core.fsmonitor", "false"], ["core.hooksPath", "/dev/null"], ...(await listFiltersOff(cwd))];
  const taken = Number(process.env["GIT_CONFIG_COUNT"] ?? 0);
  // A filter's name may hold any sign, which "-c" could not pass on.
  const env = settings.flatMap(([name = "", value = ""], index) => [
    [`GIT_CONFIG_KEY_${taken + index}`, name],
    [`GIT_CONFIG_VALUE_${taken + index}`, value],
  ]);
  const count = { GIT_CONFIG_COUNT: String(taken + settings.length) };
  return git(cwd, args, { ...options, env: { ...options.env, ...Object.fromEntries(env), ...count } });
}

/** The names of the settings that the repository brings along, besides the user's own. */
export async function listOwnSettings(cwd: string): Promise<string[]> {
  const listed = (await git(cwd, ["config", "--list", "--show-scope", "--name-only", "-z"])).split("\0");
  // Each name follows its scope.
  return listed.filter((_, index) => index % 2 === 1 && /^(local|worktree)$/.test(listed[index - 1]!));
}

/** The settings without which the repository's own filters do nothing. */
async function listFiltersOff(cwd: string): Promise<string[][]> {
  const own = (await listOwnSettings(cwd)).filter((name) => name.startsWith("filter."));
  const filters = new Set(own.map((name) => name.slice(0, name.lastIndexOf("."))));
  return [...filters].flatMap((filter) => [
    [`${filter}.clean`, ""],
    [`${filter}.smudge`, ""],
    [`${filter}.process`, ""],
    [`${filter}.required`, "false"],
  ]);
}
