import { useNavigation } from "expo-router";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { DaemonConnectionError } from "@/client/errors";
import { hasLostFocus } from "@/ui/keyboard/lost-focus";
import { useToast } from "@/ui/overlays/toast";
import { useIsMounted } from "@/ui/use-is-mounted";
import type { LaunchAttempt, LaunchOutcome } from "./creation/launches";

interface Launch {
  /** The host that something is being made on. The screen is locked as long. */
  pendingServerId: string | null;
  isPending: boolean;
  /** Why the last one has failed. */
  error: string | null;
  /** To be called when something else is chosen: the error was about the earlier choice. */
  forgetError: () => void;
  /** Never fails. Once the person was taken to the workspace, the screen stays as it is. */
  run: (serverId: string, begin: (attempt: LaunchAttempt) => Promise<LaunchOutcome>) => Promise<void>;
  /** Of the composer whose message is sent: after a failure one can go on typing there. */
  onFocusInput: (focusInput: () => void) => void;
  /** Gives the screen back when its host doesn't come back. */
  giveUp: () => void;
}

export function useLaunch(onDone: () => void): Launch {
  const { t } = useTranslation();
  const toast = useToast();
  const navigation = useNavigation();
  const running = useRef<AbortController>(null);
  const focusField = useRef<() => void>(null);
  // Another address is another screen in the same place, which has the focus then.
  const isMounted = useIsMounted();
  const [pendingServerId, setPendingServerId] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);

  const describe = (reason: unknown) =>
    reason instanceof DaemonConnectionError ? t("newWorkspace.errors.hostDisconnected") : toErrorMessage(reason);
  return {
    pendingServerId,
    isPending: pendingServerId !== null,
    error,
    forgetError: () => setError(null),
    onFocusInput(focusInput) {
      focusField.current = focusInput;
    },
    async run(serverId, begin) {
      if (running.current) return;
      const controller = new AbortController();
      const { signal } = controller;
      running.current = controller;
      setError(null);
      setPendingServerId(serverId);
      const givenUp = new Promise<never>((_, reject) =>
        signal.addEventListener("abort", () => reject(new Error(t("newWorkspace.errors.hostDisconnected")))),
      );
      let hasNavigated = false;
      function onNavigated(): void {
        if (!hasNavigated) onDone();
        hasNavigated = true;
      }
      const isStillOnScreen = () => !signal.aborted && isMounted.current && navigation.isFocused();
      try {
        const outcome = await Promise.race([begin({ signal, isStillOnScreen, onNavigated }), givenUp]);
        if (outcome === "navigated") return onNavigated();
      } catch (reason) {
        setError(describe(reason));
        toast.error(describe(reason));
        if (isMounted.current && navigation.isFocused() && hasLostFocus()) focusField.current?.();
      }
      running.current = null;
      setPendingServerId(null);
    },
    giveUp: () => running.current?.abort(),
  };
}
