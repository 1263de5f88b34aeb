import { useEffect, useMemo, useRef } from "react";
import {
  setCommandCenterFocusRestoreElement,
  takeCommandCenterFocusRestoreElement,
  type Focusable,
} from "@/ui/keyboard/command-center-focus-restore";
import { focusWithRetries } from "@/ui/keyboard/focus-with-retries";
import { useKeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { focusOrigin, type FocusOrigin } from "@/ui/overlays/focus-return";

const FIELDS = "input, textarea, [contenteditable=true]";

function focusedElement(): HTMLElement | null {
  const { activeElement, body } = document;
  return activeElement instanceof HTMLElement && activeElement !== body ? activeElement : null;
}

/**
 * The element itself or, if it is gone, the nearest one that is still there. The buttons of a row, for example, exist
 * only while the row has the pointer or the focus.
 */
function findPlace(element: Focusable, origin: FocusOrigin | null): Focusable {
  if (!(element instanceof HTMLElement) || element.isConnected || element.matches(FIELDS)) return element;
  return origin?.neighbours.find(({ isConnected }) => isConnected) ?? element;
}

const findScreen = () => document.querySelector("main");

/** How long what was chosen has to take the focus itself, as message fields, dialogs and files do. */
const ARRIVAL_MS = 300;

/** Lets Tab and screen readers go on in the screen that was chosen. */
function focusScreen(): void {
  const screen = findScreen();
  if (!screen) return;
  screen.tabIndex = -1;
  screen.style.outline = "none";
  screen.focus({ preventScroll: true });
  // Else a press on its ground would take the focus as well.
  screen.addEventListener("blur", () => screen.removeAttribute("tabindex"), { once: true });
}

/**
 * Gives the keyboard back to where it was before the command center opened, unless what was chosen there leads
 * elsewhere. A field that has the focus by then keeps it.
 */
export function useFocusAfterCommandCenter(isOpen: boolean): void {
  const dispatcher = useKeyboardActionDispatcher();
  const stopTrying = useRef(() => {});
  // Asked while drawing: afterwards the command center's own field has the focus.
  const origin = useMemo(() => (isOpen && focusedElement() ? focusOrigin() : null), [isOpen]);

  useEffect(() => {
    if (!isOpen) return;
    stopTrying.current();
    // Its key remembers more exactly where the person was typing than a button that was pressed.
    setCommandCenterFocusRestoreElement(takeCommandCenterFocusRestoreElement() ?? origin?.element ?? null);
    return () => {
      const taken = takeCommandCenterFocusRestoreElement();
      if (!taken || taken === findScreen()) {
        stopTrying.current = focusWithRetries({
          focus() {},
          isFocused: () => focusedElement() !== null,
          timeoutMs: ARRIVAL_MS,
          onTimeout: focusScreen,
        });
        return;
      }
      const element = findPlace(taken, origin);
      const hasFocus = () => focusedElement() === (element as HTMLElement);
      const isTypingElsewhere = () => !hasFocus() && focusedElement()?.matches(FIELDS) === true;
      stopTrying.current = focusWithRetries({
        focus: () => isTypingElsewhere() || element.focus(),
        isFocused: () => hasFocus() || isTypingElsewhere(),
        onTimeout: () => void dispatcher.dispatch({ id: "message-input.focus", scope: "message-input" }),
      });
    };
  }, [isOpen, origin, dispatcher]);
}
