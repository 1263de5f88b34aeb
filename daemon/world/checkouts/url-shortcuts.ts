import type { Setting } from "./git.ts";

/**
 * "gh:ada/till" is an address only by the person's settings for git, and this gives the whole one, as git finds it. What is
 * a whole address already stays as it was written: where git is led elsewhere from there, that is a mirror.
 */
export function expandShortcut(written: string, settings: readonly Setting[]): string {
  if (/@|:\/\//.test(written)) return written;
  const [longest] = settings
    .filter(({ name, value }) => value && /^url\..*\.insteadof$/.test(name) && written.startsWith(value))
    .toSorted((one, other) => other.value.length - one.value.length);
  if (!longest) return written;
  return longest.name.slice("url.".length, -".insteadof".length) + written.slice(longest.value.length);
}
