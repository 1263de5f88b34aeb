import { useEffect, useRef } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import type { OverlayKeyEvent } from "../overlays/overlay-stack";
import { useMenuContext } from "./menu-context";
import { focusFirstRow, followPointer, isOnWayIntoPage, moveInMenu } from "./menu-keys";
import type { Point } from "./heading-into";
import { useMenuSurface } from "./menu-surface-context";

interface PointerPlace {
  target?: unknown;
  clientX: number;
  clientY: number;
}

/** Keyboard and pointer among a menu's rows. `viewRef` belongs to the view that holds all of its surfaces. */
export function useMenuKeyboard() {
  const menu = useMenuContext("MenuSurface");
  const { deferHover } = useMenuSurface("MenuSurface");
  const viewRef = useRef<HostInstance>(null);
  const lastPlace = useRef<Point>(null);
  return {
    viewRef,
    onKeyDown: (event: OverlayKeyEvent) => {
      const view = domElement(viewRef.current);
      const isHandled = view !== null && moveInMenu(view, menu, event);
      if (isHandled) {
        event.preventDefault();
        event.stopPropagation();
      }
      return isHandled;
    },
    onPointerMove: ({ nativeEvent: { target, clientX, clientY } }: { nativeEvent: PointerPlace }) => {
      const view = domElement(viewRef.current);
      const place = { x: clientX, y: clientY };
      if (view && lastPlace.current && isOnWayIntoPage(view, lastPlace.current, place)) deferHover();
      lastPlace.current = place;
      if (target instanceof Element) followPointer(target);
    },
  };
}

/** A menu that the keyboard opened starts on its first row; one with a field of its own starts there. */
export function useFirstMenuRow(viewRef: ReturnType<typeof useMenuKeyboard>["viewRef"]): void {
  useEffect(() => {
    const view = domElement(viewRef.current);
    // The menu itself has the focus now. Browsers call that visible only if the focus was visible on the control
    // before, which means that the person uses the keyboard.
    if (view && document.activeElement === view && view.matches(":focus-visible")) focusFirstRow(view);
  }, [viewRef]);
}
