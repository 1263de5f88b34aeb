/** Gives a function that runs one step after another, whether the one before failed or not. */
export function createSerialQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return <Result>(step: () => Promise<Result>): Promise<Result> => {
    const result = last.then(step, step);
    last = result;
    return result;
  };
}
