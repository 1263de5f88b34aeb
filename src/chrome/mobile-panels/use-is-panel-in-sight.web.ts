/*
 * Follows the page's strip and keeps in React state whether it stands on the given panel's side of
 * the agent.
 */
import { useLayoutEffect, useState } from "react";
import type { MobilePanelTarget } from "@/panels/panel-state/panel-state";
import { useMobilePanelsRuntime } from "./mobile-panels-provider";
import { getMobilePanelAnchor } from "./panel-motion";

/** Whether any of a side panel shows. */
export function useIsPanelInSight(panel: MobilePanelTarget): boolean {
  const { strip } = useMobilePanelsRuntime();
  const [isInSight, setIsInSight] = useState(false);
  // The listener is called at once, so a panel already open counts before the first paint.
  useLayoutEffect(
    () => strip.follow((position) => setIsInSight(position * getMobilePanelAnchor(panel) > 0)),
    [strip, panel],
  );
  return isInSight;
}
