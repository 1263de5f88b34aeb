import type { ViewStyle } from "react-native";

export interface LoaderDotsProps {
  /** Each dot in its place and colour, the upper ones first. */
  dots: readonly (ViewStyle & Record<"left" | "top" | "width" | "height", number> & { backgroundColor: string })[];
  /** The light runs round them. */
  isMoving: boolean;
}
