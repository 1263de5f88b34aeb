import type { ReactNode } from "react";
import type { PanelSwipe } from "./panel-swipe";

export interface PanelSwipeAreaProps {
  swipe: PanelSwipe;
  isEnabled?: boolean;
  /** Chooses the panel that the swipe leads to. */
  onSwipe: () => void;
  /** A panel lies over it: neither keyboard nor screen reader get there. */
  isCovered?: boolean;
  children: ReactNode;
}
