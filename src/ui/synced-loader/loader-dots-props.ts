import type { ViewStyle } from "react-native";

export interface LoaderDotsProps {
  /** Each dot in its place and colour, the upper ones first. */
  dots: readonly (ViewStyle & { width: number; height: number })[];
  /** The light runs round them. */
  isMoving: boolean;
}
