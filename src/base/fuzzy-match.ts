import { boundedEditDistance, isAdjacentTransposition } from "./edit-distance.ts";

/** How well a query fits a text: the lower, the better, in each field and first of all in `tier`. */
export interface MatchScore {
  /** One of TIER for a word of the query, their sum for a whole one. */
  tier: number;
  /** Where in the text the match begins. */
  offset: number;
  /** How far apart the letters stand, or how many are wrong. */
  spread?: number;
}

const TIER = { exact: 0, wholeWord: 1, prefix: 2, wordStart: 3, substring: 4, subsequence: 5, typo: 6 };

/** The typing errors that a word may have. */
export interface FuzzyPolicy {
  maxEdits: number;
  /** Only one swap of two neighbours. */
  transpositionsOnly: boolean;
}

/** A piece of a text to highlight. */
export interface MatchRange {
  start: number;
  length: number;
}

/** In lower case, with every letter still in its place: only this one would become two. */
export function foldCase(text: string): string {
  return text.replaceAll("İ", "i").toLowerCase();
}

export function tokenizeQuery(query: string): string[] {
  return foldCase(query).split(/\s+/).filter(Boolean);
}

export function compareMatchScores(a: MatchScore, b: MatchScore): number {
  return a.tier - b.tier || a.offset - b.offset || (a.spread ?? 0) - (b.spread ?? 0);
}

/** The items that match, the best first. Equally good ones are put in order by `compareEquals`, or stay as they are. */
export function rankMatches<Item>(
  items: readonly Item[],
  scoreItem: (item: Item) => MatchScore | null,
  compareEquals: (one: Item, other: Item) => number = () => 0,
): Item[] {
  return items
    .flatMap((item) => {
      const score = scoreItem(item);
      return score ? [{ item, score }] : [];
    })
    .toSorted((one, other) => compareMatchScores(one.score, other.score) || compareEquals(one.item, other.item))
    .map(({ item }) => item);
}

/** Also true before the first and behind the last letter. Expects lower case. */
function isWordBoundary(text: string, index: number): boolean {
  const code = text.charCodeAt(index);
  return !((code >= 97 && code <= 122) || (code >= 48 && code <= 57));
}

function scoreSubstringMatch(token: string, text: string): MatchScore | null {
  let best: MatchScore | null = null;
  for (let offset = text.indexOf(token); offset !== -1; offset = text.indexOf(token, offset + 1)) {
    const startsWord = isWordBoundary(text, offset - 1);
    if (startsWord && isWordBoundary(text, offset + token.length)) return { tier: TIER.wholeWord, offset };
    const tier = offset === 0 ? TIER.prefix : startsWord ? TIER.wordStart : TIER.substring;
    if (!best || tier < best.tier) best = { tier, offset };
  }
  return best;
}

function scoreSubsequenceMatch(token: string, text: string): MatchScore | null {
  let matched = 0;
  let first = 0;
  for (let index = 0; index < text.length; index += 1) {
    const char = text[index]!;
    // The letters must lie in one word.
    if (matched > 0 && /\s/.test(char)) matched = 0;
    else if (char === token[matched]) {
      if (matched === 0) first = index;
      matched += 1;
      if (matched === token.length) return { tier: TIER.subsequence, offset: first, spread: index - first + 1 };
    }
  }
  return null;
}

/** Short words tolerate no typing error: too much would match them. */
export function fuzzyPolicyForToken(token: string): FuzzyPolicy | null {
  if (token.length < 4) return null;
  return { maxEdits: token.length < 8 ? 1 : 2, transpositionsOnly: token.length === 4 };
}

function scoreFuzzyMatch(token: string, text: string, { maxEdits, transpositionsOnly }: FuzzyPolicy) {
  if (maxEdits <= 0 || token.length <= maxEdits) return null;
  const distanceTo = (candidate: string) => {
    if (!transpositionsOnly) return boundedEditDistance(token, candidate, maxEdits);
    return isAdjacentTransposition(token, candidate) ? 1 : null;
  };
  for (const { 0: word, index } of text.matchAll(/[a-z0-9]+/g)) {
    // The word may still go on behind what has been typed of it.
    const candidates = new Set([word, word.slice(0, token.length), word.slice(0, token.length + maxEdits)]);
    const distances = [...candidates].map(distanceTo).filter((distance) => distance !== null);
    if (distances.length > 0) return { tier: TIER.typo, offset: index, spread: Math.min(...distances) };
  }
  return null;
}

interface TokenOptions {
  /** False: the letters must stand together. */
  subsequence?: boolean;
  fuzzy?: FuzzyPolicy | null;
}

/** Scores one word, or any text taken whole, against a text. Null: it does not match. */
export function scoreMatch(token: string, text: string, { subsequence, fuzzy }: TokenOptions = {}): MatchScore | null {
  const wanted = foldCase(token);
  const searched = foldCase(text);
  if (wanted === "" || wanted === searched) return { tier: TIER.exact, offset: 0 };
  return (
    scoreSubstringMatch(wanted, searched) ??
    (subsequence === false ? null : scoreSubsequenceMatch(wanted, searched)) ??
    (fuzzy ? scoreFuzzyMatch(wanted, searched, fuzzy) : null)
  );
}

interface QueryOptions {
  typoTolerant?: boolean;
  subsequence?: boolean;
}

/** Scores a query of several words: each must match one of the texts. */
export function scoreTextFields(
  query: string,
  fields: readonly string[],
  { typoTolerant, subsequence }: QueryOptions = {},
): MatchScore | null {
  const total = { tier: 0, offset: 0, spread: 0 };
  for (const token of tokenizeQuery(query)) {
    const options = { subsequence, fuzzy: typoTolerant ? fuzzyPolicyForToken(token) : null };
    let best: MatchScore | null = null;
    for (const field of fields) {
      const score = scoreMatch(token, field, options);
      if (score && (!best || compareMatchScores(score, best) < 0)) best = score;
    }
    if (!best) return null;
    total.tier += best.tier;
    total.offset += best.offset;
    total.spread += best.spread ?? token.length;
  }
  return total;
}

/** The letters and digits of a text, and where each of them stands in it. */
function compactText(text: string) {
  const found = [...foldCase(text).matchAll(/[a-z0-9]/g)];
  return { letters: found.map(([letter]) => letter).join(""), places: found.map(({ index }) => index) };
}

/** Scores a query against a path, whatever stands between the letters of either. */
export function scorePathMatch(query: string, path: string): MatchScore | null {
  const score = scoreMatch(query, path);
  if (score) return score;
  const wanted = compactText(query).letters;
  const { letters, places } = compactText(path);
  const compactScore = wanted && letters ? scoreMatch(wanted, letters) : null;
  return compactScore && { ...compactScore, offset: places[compactScore.offset] ?? 0 };
}

/** The pieces of the text to highlight for a score that `scoreMatch` gave. */
export function matchRanges(token: string, text: string, { tier, offset }: MatchScore): MatchRange[] {
  if (token === "") return [];
  if (tier === TIER.exact) return [{ start: 0, length: text.length }];
  const searched = foldCase(text);
  if (tier === TIER.typo) {
    let end = offset + 1;
    while (!isWordBoundary(searched, end)) end += 1;
    return [{ start: offset, length: end - offset }];
  }
  if (tier !== TIER.subsequence) return [{ start: offset, length: token.length }];

  const wanted = foldCase(token);
  const ranges: MatchRange[] = [];
  let matched = 0;
  for (let index = offset; index < searched.length && matched < wanted.length; index += 1) {
    if (searched[index] !== wanted[matched]) continue;
    matched += 1;
    const last = ranges.at(-1);
    if (last && last.start + last.length === index) last.length += 1;
    else ranges.push({ start: index, length: 1 });
  }
  return ranges;
}
