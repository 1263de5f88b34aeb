import { useEffect, useLayoutEffect, useRef } from "react";
import { View, type HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";
import { useStableEvent } from "@/ui/use-stable-event";
import { followPanelSwipes } from "./follow-panel-swipes.web";
import { useMobilePanelsRuntime } from "./mobile-panels-provider";
import type { PanelSwipeAreaProps } from "./panel-swipe-area-props";

/** Lets a finger drag a panel in, or out, wherever in its children it begins. */
export function PanelSwipeArea({ swipe, isEnabled = true, onSwipe, isCovered = false, children }: PanelSwipeAreaProps) {
  const { strip, commit, windowWidth } = useMobilePanelsRuntime();
  const area = useRef<HostInstance>(null);
  const choose = useStableEvent(onSwipe);
  useEffect(() => {
    const element = domElement(area.current);
    if (!element || !isEnabled) return;
    return followPanelSwipes(element, { swipe, strip, width: windowWidth, commit: (result) => commit(result, choose) });
  }, [isEnabled, swipe, strip, windowWidth, commit, choose]);
  // A layout effect: when the panel that covers the area gives the focus back, the area must be able to take it.
  useLayoutEffect(() => {
    const element = domElement(area.current);
    if (element) element.inert = isCovered;
  }, [isCovered]);
  return (
    <View ref={area} style={fill}>
      {children}
    </View>
  );
}

const fill = { flex: 1 } as const;
