import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import { hasLostFocus } from "../keyboard/lost-focus";
import { endTouchWithoutTap } from "./end-touch-without-tap";
import { focusOrigin, keepTabInside, moveFocusInto } from "./focus-return";
import {
  dispatchTopWebOverlayKeyDown,
  hasActiveWebOverlay,
  isTopOverlay,
  registerOverlay,
  type OverlayKeyEvent,
  type StackedOverlay,
} from "./overlay-stack";

interface Options extends StackedOverlay {
  active: boolean;
  /** Gets the focus when the overlay closes, rather than what had it before. */
  restoreFocusRef?: RefObject<HostInstance | null>;
  /** False for an overlay that sees to the focus itself when it closes. */
  returnsFocus?: boolean;
}

/**
 * Gives an overlay the keyboard while it is active and the top-most: its keys, the focus, and Tab that stays inside. It
 * does not get the press that opened it.
 * Pass the result as the reference of the overlay's root view, which needs `tabIndex` -1.
 */
export function useWebOverlayRegistration({
  active,
  layer,
  onKeyDown,
  restoreFocusRef,
  returnsFocus = true,
}: Options): (view: HostInstance | null) => void {
  const view = useRef<HTMLElement | null>(null);
  const registered = useRef<StackedOverlay>(null);
  const origin = useMemo(() => (active ? focusOrigin() : undefined), [active]);

  const handleKeyDown = useEffectEvent((event: OverlayKeyEvent) => {
    if (onKeyDown(event)) return true;
    // Some systems have no name for Tab pressed together with Shift.
    const isTab = event.key === "Tab" || (event.key === "Unidentified" && event.code === "Tab");
    if (!isTab || !view.current || !keepTabInside(view.current, event.shiftKey)) return false;
    event.preventDefault();
    return true;
  });

  useLayoutEffect(() => {
    if (!active) return;
    endTouchWithoutTap();
    const overlay: StackedOverlay = { layer, onKeyDown: (event) => handleKeyDown(event) };
    const unregister = registerOverlay(overlay);
    registered.current = overlay;
    // In the capture phase, since text fields let no key out. Adding the same listener again changes nothing.
    window.addEventListener("keydown", dispatchTopWebOverlayKeyDown, true);
    return () => {
      unregister();
      if (!hasActiveWebOverlay()) window.removeEventListener("keydown", dispatchTopWebOverlayKeyDown, true);
    };
  }, [active, layer]);

  // After the commit: React itself puts the focus back to where it was before one.
  useEffect(() => {
    if (!origin || !view.current) return;
    const preferred = () => domElement(restoreFocusRef?.current ?? null);
    return moveFocusInto(view.current, origin, preferred, returnsFocus);
  }, [origin, restoreFocusRef, returnsFocus]);

  // The control that had the focus may have gone with a page of the overlay.
  useEffect(() => {
    if (active && hasLostFocus() && isTopOverlay(registered.current)) view.current?.focus({ preventScroll: true });
  });

  return useCallback((instance) => {
    view.current = domElement(instance);
  }, []);
}
