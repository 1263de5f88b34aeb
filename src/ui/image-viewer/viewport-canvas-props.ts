import type { ReactNode } from "react";
import type { SharedValue } from "../animation";
import type { Viewport, ViewportTransform } from "./viewport-geometry";

export interface ViewportCanvasProps {
  /** Null until the viewport has its size. */
  place: Viewport | null;
  /** Changes with every step of a gesture, and draws nothing anew. */
  transform: SharedValue<ViewportTransform>;
  accessibilityLabel?: string | undefined;
  /** A gesture has come to its end. */
  onSettled: () => void;
  onReset: () => void;
  onPressOutsideContent?: (() => void) | undefined;
  /** Whether the wheel zooms, or only together with a modifier key: then the page can still be scrolled. */
  wheelActivation: WheelActivation;
  children: ReactNode;
}

export type WheelActivation = "always" | "modifier";
