/** The least time that a call takes, over many rounds: whatever else the machine does only adds to it. A long one needs fewer calls. */
export function timeOf(call: () => unknown, calls = 500): number {
  let least = Infinity;
  for (let round = 0; round < 200; round += 1) {
    const start = performance.now();
    for (let n = 0; n < calls; n += 1) call();
    least = Math.min(least, performance.now() - start);
  }
  return least;
}
