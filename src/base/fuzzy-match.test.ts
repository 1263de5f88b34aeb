/*
 * Checks the scores given to words, whole queries and paths, and the pieces of text highlighted
 * for them.
 */
import { expect, test } from "vitest";
import { fuzzyPolicyForToken, matchRanges, scoreMatch, scorePathMatch, scoreTextFields } from "./fuzzy-match.ts";

const highlight = (token: string, text: string) => {
  const score = scoreMatch(token, text, { fuzzy: fuzzyPolicyForToken(token) });
  return score && matchRanges(token, text, score).map(({ start, length }) => text.slice(start, start + length));
};

// For "sts" the letters stand at 4, 5 and 9, so the spread is 9 - 4 + 1 = 6. "gs" fails because a
// space starts the search over, and three letters are too few for typing errors.
test.each([
  ["git status", "Git status", { tier: 0, offset: 0 }, ["Git status"]],
  ["git", "Git status", { tier: 1, offset: 0 }, ["Git"]],
  ["a", "banana a", { tier: 1, offset: 7 }, ["a"]],
  ["gi", "Git status", { tier: 2, offset: 0 }, ["Gi"]],
  ["stat", "Git status", { tier: 3, offset: 4 }, ["stat"]],
  ["tat", "Git status", { tier: 4, offset: 5 }, ["tat"]],
  ["sts", "Git status", { tier: 5, offset: 4, spread: 6 }, ["st", "s"]],
  ["gs", "Git status", null, null],
  ["tset", "a test", { tier: 6, offset: 2, spread: 1 }, ["test"]],
  ["tesx", "a test", null, null],
  ["settinx", "All settings", { tier: 6, offset: 4, spread: 1 }, ["settings"]],
  // An earlier word with two errors comes before a later one with one.
  ["brunches", "branched branches", { tier: 6, offset: 0, spread: 2 }, ["branched"]],
  ["istanbul", "in İstanbul", { tier: 1, offset: 3 }, ["İstanbul"]],
])("scores and highlights %s in %s", (token, text, score, pieces) => {
  expect(scoreMatch(token, text, { fuzzy: fuzzyPolicyForToken(token) })).toEqual(score);
  expect(highlight(token, text)).toEqual(pieces);
});

test("every word of a query must match one of the fields", () => {
  // "main" equals a field: tier 0, spread 4. "fix" is a whole word: tier 1, spread 3. A score
  // without a spread counts the token's length, hence 7.
  expect(scoreTextFields("main Fix", ["fix/login", "main"])).toEqual({ tier: 1, offset: 0, spread: 7 });
  expect(scoreTextFields("main other", ["fix/login", "main"])).toBeNull();
  expect(scoreTextFields("  ", [])).toEqual({ tier: 0, offset: 0, spread: 0 });
});

test("a path matches by its letters and digits alone", () => {
  // "myproj" is found at 6 in "usersxmyproject", and that letter stands at 9 in the path.
  expect(scorePathMatch("my_proj", "/Users/x/My-Project")).toEqual({ tier: 4, offset: 9 });
  expect(scorePathMatch("__", "/Users")).toBeNull();
});
