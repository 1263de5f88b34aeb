interface Step {
  isUrgent: () => boolean;
  run: () => Promise<void>;
}

/** Gives a function that runs one step after another. Of those that wait, one that is urgent by then comes first. */
export function createUrgentFirstQueue() {
  const waiting: Step[] = [];
  let isAtWork = false;
  async function work(): Promise<void> {
    isAtWork = true;
    while (waiting.length > 0) {
      const urgent = waiting.findIndex(({ isUrgent }) => isUrgent());
      await waiting
        .splice(Math.max(urgent, 0), 1)[0]!
        .run()
        .catch(() => {});
    }
    isAtWork = false;
  }
  return <Result>(isUrgent: () => boolean, step: () => Promise<Result>): Promise<Result> =>
    new Promise((resolve, reject) => {
      waiting.push({ isUrgent, run: () => step().then(resolve, reject) });
      if (!isAtWork) void work();
    });
}
