import { createContext, use, useCallback } from "react";
import { useStoreWithEqualityFn } from "zustand/traditional";
import type { StoreApi } from "zustand/vanilla";

type Listener = () => void;

/** Whether a part of the screen can be seen. What is drawn in it can wait until then. */
export class PanelActivity {
  #isActive: boolean;
  readonly #waiting = new Set<Listener>();

  constructor(isActive: boolean) {
    this.#isActive = isActive;
  }

  /** Calls each listener that has missed something, once. */
  setActive(isActive: boolean): void {
    this.#isActive = isActive;
    if (!isActive) return;
    const waiting = [...this.#waiting];
    this.#waiting.clear();
    for (const listener of waiting) listener();
  }

  /** Gives back what ends it. */
  subscribe(store: { subscribe: (listener: Listener) => () => void }, listener: Listener): () => void {
    const unsubscribe = store.subscribe(() => {
      if (this.#isActive) listener();
      else this.#waiting.add(listener);
    });
    return () => {
      unsubscribe();
      this.#waiting.delete(listener);
    };
  }
}

export const PanelActivityContext = createContext(new PanelActivity(true));

/** The same as a plain value, for what has to be drawn or asked anew when the panel comes and goes. */
export const IsPanelActiveContext = createContext(true);

/**
 * The selected part of a store, as zustand's own hook gives it. In a hidden panel nothing is selected or drawn, however
 * much the store changes; when the panel comes back, its first frame shows the store as it is then.
 */
export function useStoreWhileActive<State, Slice>(
  store: StoreApi<State>,
  select: (state: State) => Slice,
  isEqual?: (before: Slice, after: Slice) => boolean,
): Slice {
  const activity = use(PanelActivityContext);
  const subscribe = useCallback(
    (listener: (state: State, previous: State) => void) =>
      activity.subscribe(store, () => listener(store.getState(), store.getState())),
    [activity, store],
  );
  return useStoreWithEqualityFn({ ...store, subscribe }, select, isEqual);
}
