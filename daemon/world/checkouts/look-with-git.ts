import { git, readSettings, type GitOptions, type Setting } from "./git.ts";

/** Runs git for a mere look at a folder's files. */
export type Look = (args: readonly string[], options?: GitOptions) => Promise<string>;

/**
 * A repository can name programs that git starts while it compares files, and opening a folder must not be enough to run
 * them. Filters of the user's own settings still run.
 */
export async function prepareLook(cwd: string, settings?: readonly Setting[]): Promise<Look> {
  const filters = switchFiltersOff(settings ?? (await readSettings(cwd)));
  const off = [["core.fsmonitor", "false"], ["core.hooksPath", "/dev/null"], ...filters];
  const taken = Number(process.env["GIT_CONFIG_COUNT"] ?? 0);
  // A filter's name may hold any sign, which "-c" could not pass on.
  const variables = off.flatMap(([name = "", value = ""], index) => [
    [`GIT_CONFIG_KEY_${taken + index}`, name],
    [`GIT_CONFIG_VALUE_${taken + index}`, value],
  ]);
  const safeguards = { ...Object.fromEntries(variables), GIT_CONFIG_COUNT: String(taken + off.length) };
  return (args, options = {}) => git(cwd, args, { ...options, env: { ...options.env, ...safeguards } });
}

/** The settings without which the repository's own filters do nothing. */
function switchFiltersOff(settings: readonly Setting[]): string[][] {
  const own = settings.filter(({ name, isRepositorys }) => isRepositorys && name.startsWith("filter."));
  const filters = new Set(own.map(({ name }) => name.slice(0, name.lastIndexOf("."))));
  return [...filters].flatMap((filter) => [
    [`${filter}.clean`, ""],
    [`${filter}.smudge`, ""],
    [`${filter}.process`, ""],
    [`${filter}.required`, "false"],
  ]);
}
