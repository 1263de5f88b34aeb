/** Gives the run that is under way for this key, or begins one: whoever asks meanwhile gets the same. */
export function joinRun<Key, Result>(
  runs: Map<Key, Promise<Result>>,
  key: Key,
  begin: () => Promise<Result>,
): Promise<Result> {
  const known = runs.get(key);
  if (known) return known;
  const run = begin().finally(() => runs.delete(key));
  runs.set(key, run);
  return run;
}
