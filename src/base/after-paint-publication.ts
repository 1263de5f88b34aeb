export interface AfterPaintPublication<Value> {
  /** Publishes the value after the next paint, unless a newer one takes its place before. */
  stage(value: Value): void;
  /** Publishes a waiting value at once. */
  flush(): void;
  cancel(): void;
}

/** Keeps work out of the way of the letter that was just typed: it is done when that letter is on the screen. */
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
