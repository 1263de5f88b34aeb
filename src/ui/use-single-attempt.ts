import { useRef, useState } from "react";
import { toErrorMessage } from "@/base/error-message";

export interface SingleAttempt {
  isBusy: boolean;
  /** Why the last one has failed, or could not begin; empty otherwise. */
  error: string;
  setError: (error: string) => void;
  /** Does nothing while another attempt runs. The words are for a failure that has none of its own. */
  run: (work: () => Promise<void>, fallbackError?: string) => Promise<void>;
  unlessBusy: (action: () => void) => void;
}

/** One attempt at a time, also when a second press comes before the first one shows. */
export function useSingleAttempt(): SingleAttempt {
  const isRunning = useRef(false);
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState("");
  return {
    isBusy,
    error,
    setError,
    async run(work, fallbackError = "") {
      if (isRunning.current) return;
      isRunning.current = true;
      setBusy(true);
      setError("");
      try {
        await work();
      } catch (failure) {
        setError(toErrorMessage(failure) || fallbackError);
      } finally {
        isRunning.current = false;
        setBusy(false);
      }
    },
    unlessBusy(action) {
      if (!isRunning.current) action();
    },
  };
}
