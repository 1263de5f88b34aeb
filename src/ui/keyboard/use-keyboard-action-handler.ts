import { useEffect } from "react";
import { useStableEvent } from "../use-stable-event";
import type { KeyboardActionHandler } from "./keyboard-action-dispatcher";
import { useKeyboardActionDispatcher } from "./keyboard-action-dispatcher-provider";

/**
 * Carries out actions for as long as the caller is there. Of equal handlers the newest is asked first, so the handler
 * keeps its place whatever `enabled`, `isActive` and `handle` become; only with other actions, another id or another
 * priority it counts as new.
 */
export function useKeyboardActionHandler({
  handlerId,
  actions,
  enabled,
  isActive,
  priority,
  handle,
}: KeyboardActionHandler): void {
  const dispatcher = useKeyboardActionDispatcher();
  const isActiveNow = useStableEvent(() => enabled && (isActive?.() ?? true));
  const handleNow = useStableEvent(handle);
  const actionIds = actions.join(" ");
  useEffect(
    () =>
      dispatcher.registerHandler({
        handlerId,
        actions: actionIds.split(" "),
        enabled: true,
        isActive: isActiveNow,
        priority,
        handle: handleNow,
      }),
    [dispatcher, handlerId, actionIds, priority, isActiveNow, handleNow],
  );
}
