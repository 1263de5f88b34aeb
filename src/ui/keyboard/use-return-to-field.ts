import { useEffect, useRef } from "react";
import { useKeyboardActionDispatcher } from "./keyboard-action-dispatcher-provider";
import { hasLostFocus } from "./lost-focus";

/**
 * For a component that goes once it has done its work. Who was in it then goes on in the message field, unless the focus
 * has found another place. Tell what this gives back when it has been used.
 */
export function useReturnToField(): (isUsed: boolean) => void {
  const dispatcher = useKeyboardActionDispatcher();
  const wasUsed = useRef(false);
  useEffect(
    () => () => {
      if (wasUsed.current && hasLostFocus()) dispatcher.dispatch({ id: "message-input.focus", scope: "message-input" });
    },
    [dispatcher],
  );
  return (isUsed) => {
    wasUsed.current = isUsed;
  };
}
