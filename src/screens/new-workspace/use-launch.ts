import { useNavigation } from "expo-router";
import { useRef, useState } from "react";
import { toErrorMessage } from "@/base/error-message";
import { useToast } from "@/ui/overlays/toast";
import type { LaunchOutcome } from "./creation/begin-chat";

interface Launch {
  isPending: boolean;
  /** Why the last one has failed. */
  error: string | null;
  isStillOnScreen: () => boolean;
  /** Never fails. Once the person was taken to the workspace, the screen stays as it is. */
  run: (begin: () => Promise<LaunchOutcome>) => Promise<void>;
}

export function useLaunch(onDone: () => void): Launch {
  const toast = useToast();
  const navigation = useNavigation();
  const isRunning = useRef(false);
  const [isPending, setPending] = useState(false);
  const [error, setError] = useState<string | null>(null);
  return {
    isPending,
    error,
    isStillOnScreen: () => navigation.isFocused(),
    async run(begin) {
      if (isRunning.current) return;
      isRunning.current = true;
      setError(null);
      setPending(true);
      try {
        if ((await begin()) === "navigated") return onDone();
      } catch (reason) {
        const message = toErrorMessage(reason);
        setError(message);
        toast.error(message);
      }
      isRunning.current = false;
      setPending(false);
    },
  };
}
