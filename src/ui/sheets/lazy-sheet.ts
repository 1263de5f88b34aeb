import { createElement, lazy, useEffect, useState, type ComponentType } from "react";

/**
 * Sheets are a large piece that a wide page never needs. In a compact window it is fetched once something is there
 * that could open one, so that the sheet then comes at once.
 */
export function lazySheet<Props extends object>(load: () => Promise<{ default: ComponentType<Props> }>) {
  let loading: ReturnType<typeof load> | undefined;
  let loaded: ComponentType<Props> | undefined;
  const start = () => {
    loading ??= load().then(
      (module) => {
        loaded = module.default;
        return module;
      },
      (error: unknown) => {
        loading = undefined;
        throw error;
      },
    );
    return loading;
  };
  const useAhead = (isWanted: boolean) =>
    useEffect(() => {
      // Where this fails, opening the sheet tries again, and that failure counts.
      if (isWanted) start().catch(() => undefined);
    }, [isWanted]);
  const LazySheet = lazy(start) as ComponentType<Props>;
  /** React holds back for 300 ms what it had to wait for, be it a moment: a sheet that is there must not go that way. */
  function Sheet(props: Props) {
    const [Content] = useState(() => loaded ?? LazySheet);
    return createElement(Content, props);
  }
  return { Sheet, useAhead };
}
