export interface AfterPaintPublication<Value> {
  /** Publishes the value after the next paint, unless a newer one takes its place before. */
  stage(value: Value): void;
  /** Publishes a waiting value at once. */
  flush(): void;
  cancel(): void;
}

/** Delays what follows from typing until the typed letter is on the screen, so that the letter need not wait for it. */
export function createAfterPaintPublication<Value>(publish: (value: Value) => void): AfterPaintPublication<Value> {
  let waiting: { value: Value } | undefined;
  let isScheduled = false;
  function flush() {
    const staged = waiting;
    waiting = undefined;
    if (staged) publish(staged.value);
  }
  return {
    stage(value) {
      waiting = { value };
      if (isScheduled) return;
      isScheduled = true;
      // A frame's callbacks run before it is painted, a task that they queue after.
      requestAnimationFrame(() =>
        setTimeout(() => {
          isScheduled = false;
          flush();
        }),
      );
    },
    flush,
    cancel: () => (waiting = undefined),
  };
}
