import { dequal } from "dequal";
import { useLayoutEffect, useRef, useState, type RefObject } from "react";
import { useWindowDimensions, type HostInstance } from "react-native";
import { useKeyboardShift } from "../keyboard/keyboard-shift";
import { scheduleOnRN, useAnimatedReaction, useSharedValue } from "../animation";
import { useStableEvent } from "../use-stable-event";
import { measureFloatingPanelPortalHost, measureInWindow } from "./floating-panels";

export interface AnchorPlace {
  /** In the host of floating panels. */
  x: number;
  y: number;
  width: number;
  hostHeight: number;
}

interface Options {
  /** Otherwise nothing is measured, and the place is forgotten. */
  isWanted: boolean;
  anchorRef: RefObject<HostInstance | null>;
  hostName: string;
  /** Whatever changes together with the anchor's height. */
  content: unknown;
}

/** Where a view stands, and how far the keyboard had lifted it when that was measured. */
export function useAnchorPlace({ isWanted, anchorRef, hostName, content }: Options) {
  const { layoutShift, isMoving } = useKeyboardShift();
  const measuredShift = useSharedValue(0);
  const [place, setPlace] = useState<AnchorPlace | null>(null);
  if (!isWanted && place) setPlace(null);
  const window = useWindowDimensions();
  /** Of several measurements under way only those of the last generation count. */
  const generation = useRef(0);

  const measure = useStableEvent(async () => {
    const started = generation.current;
    const view = anchorRef.current;
    if (!view) return;
    const [anchor, host] = await Promise.all([measureInWindow(view), measureFloatingPanelPortalHost(hostName)]);
    if (!host || started !== generation.current) return;
    const next = { x: anchor.x - host.x, y: anchor.y - host.y, width: anchor.width, hostHeight: host.height };
    measuredShift.set(layoutShift.get());
    setPlace((known) => (dequal(known, next) ? known : next));
  });

  /** Twice, since what stands around the anchor may still find its place. Takes what may have moved it. */
  const measureTwice = useStableEvent((..._causes: unknown[]) => {
    generation.current += 1;
    void measure();
    const frame = requestAnimationFrame(() => void measure());
    return () => {
      generation.current += 1;
      cancelAnimationFrame(frame);
    };
  });

  useLayoutEffect(
    () => (isWanted ? measureTwice(hostName, window, content) : undefined),
    [isWanted, hostName, window, content, measureTwice],
  );
  const remeasure = useStableEvent(() => {
    if (isWanted) measureTwice();
  });
  useAnimatedReaction(
    () => isMoving.get(),
    (isNow, wasBefore) => {
      if (wasBefore && !isNow) scheduleOnRN(remeasure);
    },
  );
  return { place, measuredShift };
}
