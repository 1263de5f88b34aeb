import { useEffect, type ReactNode } from "react";
import { createPortal } from "react-dom";
import { systemBackPress } from "../sheets/system-back-press";
import { useStableEvent } from "../use-stable-event";
import { getOverlayRoot } from "./overlay-root";

interface Props {
  /** What the back button does. Without it the button leads away from the page. */
  onBack?: () => void;
  children: ReactNode;
}

/** Draws its children over the whole window, outside of where they stand. */
export function OverlayPortal({ onBack, children }: Props) {
  const hasBack = onBack !== undefined;
  const goBack = useStableEvent(() => {
    onBack?.();
    return true;
  });
  useEffect(() => (hasBack ? systemBackPress?.subscribe(goBack) : undefined), [hasBack, goBack]);
  return createPortal(children, getOverlayRoot());
}
