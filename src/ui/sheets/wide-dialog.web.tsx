/*
 * Keeps the dialog's card mounted while it fades, then removes it and calls `onDismiss`. `visible`
 * starts both ways, and `isMounted` lags behind it only on closing.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { MOTION } from "../motion";
import { useGlobalWebOverlayLayer } from "../overlays/overlay-layers";
import { Overlay } from "../overlays/overlay";
import { closeOnEscape } from "../overlays/overlay-stack";
import { useWebOverlayRegistration } from "../overlays/use-web-overlay-registration";
import type { AdaptiveModalSheetProps } from "./adaptive-modal-sheet-props";
import { DialogCard } from "./dialog-card";

export function WideDialog(props: AdaptiveModalSheetProps) {
  const { visible, onClose } = props;
  const [isMounted, setMounted] = useState(visible);
  // Set while rendering, so the card need not wait for an effect.
  if (visible && !isMounted) setMounted(true);
  const isFading = isMounted && !visible;

  const settle = useEffectEvent(() => {
    setMounted(false);
    props.onDismiss?.();
  });
  useEffect(() => {
    if (!isFading) return;
    // Opening again during the fade clears this, and that closing is never reported.
    const timer = setTimeout(() => settle(), MOTION.surface);
    return () => clearTimeout(timer);
  }, [isFading]);

  const layer = useGlobalWebOverlayLayer("modal", isMounted);
  // Active by `visible`, not `isMounted`: a fading dialog keeps its layer but gives up its
  // registration.
  const registration = useWebOverlayRegistration({
    active: visible,
    layer,
    onKeyDown: closeOnEscape(onClose),
  });
  return (
    isMounted && (
      <Overlay layer={layer}>
        <DialogCard {...props} cardRef={registration} isFading={isFading} />
      </Overlay>
    )
  );
}
