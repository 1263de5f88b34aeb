/** Gives a function that runs as many steps at once, and lets the others wait for their turn. */
export function createFewAtOnce(most: number) {
  const waiting: (() => void)[] = [];
  let running = 0;
  return async <Result>(step: () => Promise<Result>): Promise<Result> => {
    if (running === most) await new Promise<void>((begin) => waiting.push(begin));
    else running += 1;
    try {
      return await step();
    } finally {
      // The next one that waits takes over the place.
      const next = waiting.shift();
      if (next) next();
      else running -= 1;
    }
  };
}
