import type { HostInstance } from "react-native";
import type { StackedOverlay } from "./overlay-stack";

function noView(_view: HostInstance | null): void {}

/** On a phone the system's own layers have the keyboard and the back button. */
export function useWebOverlayRegistration(_overlay: StackedOverlay & { active: boolean }): typeof noView {
  return noView;
}
