/** The least time that a call takes, over many rounds: whatever else the machine does only adds to it. */
export function timeOf(call: () => unknown): number {
  let least = Infinity;
  for (let round = 0; round < 200; round += 1) {
    const start = performance.now();
    for (let n = 0; n < 500; n += 1) call();
    least = Math.min(least, performance.now() - start);
  }
  return least;
}
