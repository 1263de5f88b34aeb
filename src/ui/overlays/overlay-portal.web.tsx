import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { getOverlayRoot } from "./overlay-root";

interface Props {
  /** The phone's back button. */
  onBack?: () => void;
  children: ReactNode;
}

/** Draws its children over the whole window, outside of where they stand. */
export function OverlayPortal({ children }: Props) {
  return createPortal(children, getOverlayRoot());
}
