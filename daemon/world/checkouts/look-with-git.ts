import { git, type GitOptions } from "./git.ts";

export interface Setting {
  name: string;
  value: string;
  /** The repository brings it along; the others are the user's own. */
  isRepositorys: boolean;
}

/** In the order in which they hold: of several with one name, the last does. */
export async function readSettings(cwd: string): Promise<Setting[]> {
  const listed = (await git(cwd, ["config", "--list", "--show-scope", "-z"])).split("\0");
  const settings: Setting[] = [];
  // Each setting follows its scope.
  for (let index = 0; index + 1 < listed.length; index += 2) {
    const [name = "", ...value] = listed[index + 1]!.split("\n");
    settings.push({ name, value: value.join("\n"), isRepositorys: /^(local|worktree)$/.test(listed[index]!) });
  }
  return settings;
}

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
