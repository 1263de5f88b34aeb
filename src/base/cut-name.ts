/** No name that is meant to be read is as long. */
const LONGEST_NAME = 300;

/**
 * A name as it can be shown. Agents, repositories and other machines give them, and one of 300,000 letters or accents
 * would hold whatever draws it for many seconds.
 */
export function cutName<Name extends string | null | undefined>(name: Name): Name {
  if (!name || name.length <= LONGEST_NAME) return name;
  // Not within a character.
  return `${name.slice(0, LONGEST_NAME).replace(/[\ud800-\udbff]$/, "")}…` as Name;
}
