import type { RefObject } from "react";
import type { HostInstance } from "react-native";
import type { StackedOverlay } from "./overlay-stack";

interface Options extends StackedOverlay {
  active: boolean;
  restoreFocusRef?: RefObject<HostInstance | null>;
  returnsFocus?: boolean;
}

function noView(_view: HostInstance | null): void {}

/** On a phone the system's own layers have the keyboard and the back button. */
export function useWebOverlayRegistration(_overlay: Options): typeof noView {
  return noView;
}
