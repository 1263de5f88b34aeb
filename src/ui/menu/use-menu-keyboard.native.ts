import { useRef } from "react";
import type { HostInstance } from "react-native";
import type { OverlayKeyEvent } from "../overlays/overlay-stack";

/** A phone's menus are worked by touch alone. */
export function useMenuKeyboard() {
  return {
    viewRef: useRef<HostInstance>(null),
    onKeyDown: (_event: OverlayKeyEvent) => false,
    onPointerMove: undefined,
  };
}

export function useFirstMenuRow(_viewRef: object): void {}
