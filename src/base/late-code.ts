export interface LateCode<Code> {
  /** Undefined until it has come. */
  readonly current: Code | undefined;
  /** Has it come, once. After a failure the next call tries again. */
  fetch: () => Promise<Code>;
}

/** A piece of the app that comes in a file of its own, when it is first used or ahead of that. */
export function lateCode<Code>(load: () => Promise<Code>): LateCode<Code> {
  let loaded: Code | undefined;
  let loading: Promise<Code> | undefined;
  return {
    get current() {
      return loaded;
    },
    fetch() {
      loading ??= load().then(
        (code) => {
          loaded = code;
          return code;
        },
        (error: unknown) => {
          loading = undefined;
          throw error;
        },
      );
      return loading;
    },
  };
}
