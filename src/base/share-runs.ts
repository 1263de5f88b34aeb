import { createSerialQueue } from "./serial-queue.ts";

/** Gives a function that runs the step, never twice at once. Who calls before a run has begun gets that run's result. */
export function shareRuns<Result>(step: () => Promise<Result>): () => Promise<Result> {
  const oneAfterAnother = createSerialQueue();
  let next: Promise<Result> | undefined;
  return () =>
    (next ??= oneAfterAnother(() => {
      next = undefined;
      return step();
    }));
}
