import { useEffect, useState } from "react";
import { Animated, Easing } from "react-native";
import type { MobilePanelSelection } from "@/panels/panel-state/panel-state";
import {
  createMobilePanelMotionState,
  getMobilePanelAnchor,
  type MobilePanelMotionState,
  type MobilePanelTransitionEvent,
} from "./panel-motion";
import { PANEL_SLIDE } from "./panel-slide";
import { sendToPanels, settlePanels, type Cell, type PanelStrip } from "./panel-strip";

function createCell<Value>(value: Value, onSet?: () => void): Cell<Value> {
  return {
    get: () => value,
    set: (next) => {
      value = next;
      onSet?.();
    },
  };
}

export interface PagePanelStrip extends PanelStrip {
  /** Calls the listener at once, and then whenever the strip has moved. Gives back what ends it. */
  follow(listener: (position: number) => void): () => void;
}

const timing = { duration: PANEL_SLIDE.duration, easing: Easing.bezier(...PANEL_SLIDE.curve), useNativeDriver: false };

/**
 * A page has one thread, and the libraries for the other one are larger than its first screen: the browser's own frames
 * move the strip here.
 */
function createPagePanelStrip(initial: MobilePanelSelection, onChange: (strip: PanelStrip) => void): PagePanelStrip {
  const slide = new Animated.Value(getMobilePanelAnchor(initial.target));
  const listeners = new Set<(position: number) => void>();
  const motion = createCell<MobilePanelMotionState>(createMobilePanelMotionState(initial), () => onChange(strip));
  const place = createCell<number>(getMobilePanelAnchor(initial.target));
  slide.addListener(({ value }) => {
    place.set(value);
    for (const listener of listeners) listener(value);
    onChange(strip);
  });
  const strip: PagePanelStrip = {
    motion,
    position: { get: () => place.get(), set: (position) => slide.setValue(position) },
    reportedRevision: createCell(initial.revision),
    openGesturesBlocked: createCell(false),
    slideTo: (toValue) => {
      if (matchMedia("(prefers-reduced-motion: reduce)").matches) slide.setValue(toValue);
      else Animated.timing(slide, { ...timing, toValue }).start();
    },
    stop: () => slide.stopAnimation(),
    follow: (listener) => {
      listeners.add(listener);
      listener(place.get());
      return () => listeners.delete(listener);
    },
  };
  return strip;
}

export function usePanelStrip(initial: MobilePanelSelection, onReached: (selection: MobilePanelSelection) => void) {
  const [{ strip, send }] = useState(() => {
    const made = createPagePanelStrip(initial, (moved) => {
      const reached = settlePanels(moved);
      if (reached) onReached(reached);
    });
    return { strip: made, send: (event: MobilePanelTransitionEvent) => sendToPanels(made, event) };
  });
  useEffect(() => () => strip.stop(), [strip]);
  return { strip, send };
}
