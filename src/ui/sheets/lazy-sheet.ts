import { createElement, lazy, useEffect, useState, type ComponentType } from "react";
import { waitForFirstScreens } from "@/base/fetch-order";
import { fetchAtLast } from "../fetch-at-last";
import { lateComponent } from "../late-component";

/**
 * Sheets are a large piece that a wide page never needs. In a compact window it is fetched once something is there
 * that could open one, so that the sheet then comes at once.
 */
export function lazySheet<Props extends object>(load: () => Promise<{ default: ComponentType<Props> }>) {
  const code = lateComponent(load);
  // Where this fails, opening the sheet tries again.
  const fetchAhead = () =>
    waitForFirstScreens()
      .then(code.fetch)
      .catch(() => undefined);
  const useAhead = (isWanted: boolean) =>
    useEffect(() => {
      if (isWanted) void fetchAhead();
    }, [isWanted]);
  const LazySheet = lazy(() => fetchAtLast(code.fetch)) as ComponentType<Props>;
  /**
   * React may hold back for 300 ms whatever it had to wait for, however short the wait. So a sheet whose code is there
   * is drawn without `lazy`.
   */
  function Sheet(props: Props) {
    const [Content] = useState(() => code.current?.default ?? LazySheet);
    return createElement(Content, props);
  }
  return { Sheet, useAhead };
}
