/**
 * Passes the first value on at once, and of those that come within the interval after it only the last one. `end` drops
 * what still waits.
 */
export function atIntervals<Value>(intervalMs: number, tell: (value: Value) => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: { value: Value } | undefined;
  function pass(value: Value): void {
    timer = setTimeout(() => {
      timer = undefined;
      const next = waiting;
      waiting = undefined;
      if (next) pass(next.value);
    }, intervalMs);
    tell(value);
  }
  return {
    tell(value: Value): void {
      if (timer) waiting = { value };
      else pass(value);
    },
    end: (): void => clearTimeout(timer),
  };
}
