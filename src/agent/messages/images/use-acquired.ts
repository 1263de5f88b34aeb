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
  const [recorded, setRecorded] = useState<{ key: string; state: AcquisitionState<Value> } | null>(null);
  useLayoutEffect(() => {
    if (!acquisition) return;
    const { key, locate } = acquisition;
    const record = (state: AcquisitionState<Value>) => setRecorded({ key, state });
    let held = cache.acquireRetained(key, locate);
    if (held.value !== undefined) {
      record({ status: "loaded", value: held.value });
      return held.release;
    }
    record({ status: "loading" });
    let isCancelled = false;
    let isFirst = true;
    const operation = async () => {
      if (!isFirst) {
        held.release();
        held = cache.acquireRetained(key, locate);
      }
      isFirst = false;
      return held.promise;
    };
    runAssistantImageOperationWithRetry({ operation, shouldStop: () => isCancelled }).then(
      (value) => isCancelled || record({ status: "loaded", value }),
      (error: unknown) => isCancelled || record({ status: "failed", error }),
    );
    return () => {
      isCancelled = true;
      held.release();
    };
  }, [cache, acquisition]);
  return acquisition && recorded?.key === acquisition.key ? recorded.state : waiting;
}
