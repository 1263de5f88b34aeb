import { useEffect, useRef } from "react";
import { useKeyboardActionDispatcher } from "./keyboard-action-dispatcher-provider";
import { hasLostFocus } from "./lost-focus";

/**
 * For a component that goes away once it has done its work. The person then goes on in the message field, unless the
 * focus has found another place. Call the returned function with true when the component has been used.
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
