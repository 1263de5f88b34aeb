import type { ReactNode } from "react";
import type { StyleProp, ViewStyle } from "react-native";

export interface ResizableColumnProps {
  /** The one at which the width is dragged. */
  edge: "left" | "right";
  width: number;
  /** The next width that the column can have. Also runs in worklets: mark it as one. */
  fitWidth: (width: number) => number;
  /** Told once, when a drag has ended with another width. */
  onResize: (width: number) => void;
  /** What the edge does, for screen readers. */
  label: string;
  testID: string;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}
