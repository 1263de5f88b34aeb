/*
 * Gives components one way to start an action: a disabled one is ignored silently, one with a
 * message shows that in a toast instead of running, and the rest run their handler.
 */
import { Info } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { foreground, ThemedIcon } from "@/ui/themed-icon";
import type { GitAction } from "./git-action-model";

/** Runs an action, or says why that would do nothing. */
export function useGitActionRunner(): (action: GitAction) => void {
  const toast = useToast();
  return ({ disabled, unavailableMessage, handler }) => {
    if (disabled) return;
    if (!unavailableMessage) return handler();
    toast.show(unavailableMessage, {
      durationMs: 3200,
      icon: <ThemedIcon icon={Info} size={16} color={foreground} />,
    });
  };
}
