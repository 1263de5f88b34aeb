/*
 * Ties a cached value to the life of a component: it takes a hold when the acquisition appears and
 * releases it when that changes or the component goes. A cached value is recorded at once;
 * otherwise the promise is awaited with retries, and after a final failure a new round starts when
 * the acquisition says that it is worth it.
 */
import { useLayoutEffect, useState } from "react";
import type { AssistantImageAcquisitionCache } from "./acquisition-cache";
import type { Acquisition } from "./image-acquisitions";
import { runAssistantImageOperationWithRetry } from "./retry";

export type AcquisitionState<Value> =
  /** There is nothing to acquire yet. */
  | { status: "waiting" }
  | { status: "loading" }
  | { status: "loaded"; value: Value }
  | { status: "failed"; error: unknown };

const waiting = { status: "waiting" } as const;

/** Holds the value while it is shown, and tries again where it cannot be had. What is cached is there before the screen is painted. */
export function useAcquired<Value>(
  cache: AssistantImageAcquisitionCache<Value>,
  acquisition: Acquisition<Value> | null,
): AcquisitionState<Value> {
  // The key is kept with the state so that the result of an earlier acquisition is not shown for
  // the present one.
  const [recorded, setRecorded] = useState<{ key: string; state: AcquisitionState<Value> } | null>(null);
  useLayoutEffect(() => {
    if (!acquisition) return;
    const { key, locate, onceWorthAnotherTry } = acquisition;
    const record = (state: AcquisitionState<Value>) => setRecorded({ key, state });
    let held = cache.acquireRetained(key, locate);
    if (held.value !== undefined) {
      record({ status: "loaded", value: held.value });
      return held.release;
    }
    let isCancelled = false;
    let isFirst = true;
    let stopWaiting: (() => void) | undefined;
    // The first attempt uses the hold taken above. Each later one releases it and asks the cache
    // again, so there is one hold at a time, and the cleanup releases whichever is current.
    const operation = async () => {
      if (!isFirst) {
        held.release();
        held = cache.acquireRetained(key, locate);
      }
      isFirst = false;
      return held.promise;
    };
    const fail = (error: unknown) => {
      // A cancelled retry ends here with its last error. Going on would start a subscription after
      // the cleanup that should end it.
      if (isCancelled) return;
      record({ status: "failed", error });
      // `run` itself is the listener, so the next round has all its retries again.
      stopWaiting = onceWorthAnotherTry?.(run);
    };
    const run = () => {
      record({ status: "loading" });
      runAssistantImageOperationWithRetry({ operation, shouldStop: () => isCancelled }).then(
        (value) => isCancelled || record({ status: "loaded", value }),
        fail,
      );
    };
    run();
    return () => {
      isCancelled = true;
      stopWaiting?.();
      held.release();
    };
  }, [cache, acquisition]);
  // Until the effect has recorded something for this key, the answer is "waiting".
  return acquisition && recorded?.key === acquisition.key ? recorded.state : waiting;
}
