/*
 * Watches the strip's position on the UI thread and tells React only when a side panel comes into
 * sight or leaves it. Position and anchor share a sign on the panel's side: -0.3 times -1 is above
 * zero for the agent list.
 */
import { useState } from "react";
import { useAnimatedReaction } from "react-native-reanimated";
import { scheduleOnRN } from "react-native-worklets";
import type { MobilePanelTarget } from "@/panels/panel-state/panel-state";
import { useMobilePanelsRuntime } from "./mobile-panels-provider";
import { getMobilePanelAnchor } from "./panel-motion";

/** Whether any of a side panel shows. */
export function useIsPanelInSight(panel: MobilePanelTarget): boolean {
  const { strip } = useMobilePanelsRuntime();
  const [isInSight, setIsInSight] = useState(false);
  useAnimatedReaction(
    () => strip.position.get() * getMobilePanelAnchor(panel) > 0,
    (isNow, before) => {
      // On the first run there is no earlier value, so a panel already open is reported too. Later
      // frames of a slide cause no render.
      if (isNow !== before) scheduleOnRN(setIsInSight, isNow);
    },
    [strip, panel],
  );
  return isInSight;
}
