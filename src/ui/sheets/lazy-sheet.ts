import { lazy, useEffect, type ComponentType } from "react";

/**
 * Sheets are a large piece that a wide page never needs. In a compact window it is fetched once something is there
 * that could open one, so that the sheet then comes at once.
 */
export function lazySheet<Props>(load: () => Promise<{ default: ComponentType<Props> }>) {
  let loading: ReturnType<typeof load> | undefined;
  const start = () => {
    loading ??= load().catch((error: unknown) => {
      loading = undefined;
      throw error;
    });
    return loading;
  };
  const useAhead = (isWanted: boolean) =>
    useEffect(() => {
      // Where this fails, opening the sheet tries again, and that failure counts.
      if (isWanted) start().catch(() => undefined);
    }, [isWanted]);
  return { Sheet: lazy(start), useAhead };
}
