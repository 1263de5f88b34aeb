import { Listeners } from "@/base/listeners";

export interface ObservableModel<Snapshot> {
  /** Gives back what ends it. */
  subscribe: (listener: () => void) => () => void;
  /** The same object until the next change. */
  snapshot: () => Snapshot;
}

/** What a screen reads of a model; the model itself calls `publish` after every change. */
export function createObservable<Snapshot>(build: () => Snapshot): ObservableModel<Snapshot> & { publish: () => void } {
  const listeners = new Listeners();
  let current: Snapshot | undefined;
  return {
    subscribe: (listener) => listeners.add(listener),
    snapshot: () => (current ??= build()),
    publish() {
      current = undefined;
      listeners.call();
    },
  };
}
