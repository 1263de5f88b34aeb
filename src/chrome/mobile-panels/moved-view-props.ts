import type { ViewProps } from "react-native";

/** What of a view follows the strip of panels. */
export type MovedLook = { opacity: number } | { translateX: number };

export interface MovedViewProps extends ViewProps {
  /** A worklet that stays the same: it is called in every frame in which the strip moves. */
  getLook: (position: number, width: number) => MovedLook;
}
