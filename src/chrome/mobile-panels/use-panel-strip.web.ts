/*
 * Runs the panel strip in a page, with plain cells in place of shared values and animation frames
 * in place of an animation library. Setting motion or position calls back synchronously, which
 * settles the strip and reports a choice once its panel is reached. Position has two ways in: from
 * outside it ends a running slide, while the slide's own steps leave the next frame standing.
 */
import { useEffect, useState } from "react";
import { Easing } from "react-native";
import type { MobilePanelSelection } from "@/panels/panel-state/panel-state";
import {
  createMobilePanelMotionState,
  getMobilePanelAnchor,
  type MobilePanelMotionState,
  type MobilePanelTransitionEvent,
} from "./panel-motion";
import { PANEL_SLIDE } from "./panel-slide";
import { sendToPanels, settlePanels, type Cell, type PanelStrip } from "./panel-strip";

/**
 * The parameter itself holds the value. onSet runs after the change, so it reads the new one, and
 * also when an equal value is set.
 */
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

const ease = Easing.bezier(...PANEL_SLIDE.curve);

/**
 * A page has one thread, and the libraries that move things are larger than its first screen: the browser's own frames
 * move the strip here.
 */
function createPagePanelStrip(initial: MobilePanelSelection, onChange: (strip: PanelStrip) => void): PagePanelStrip {
  const listeners = new Set<(position: number) => void>();
  // Naming `strip` before its declaration works because the callback runs only on a later set.
  // Settling may set motion again from within; the inner call reports the choice, and the outer
  // one then finds it reported.
  const motion = createCell<MobilePanelMotionState>(createMobilePanelMotionState(initial), () => onChange(strip));
  const place = createCell<number>(getMobilePanelAnchor(initial.target), () => {
    for (const listener of listeners) listener(place.get());
    onChange(strip);
  });
  let frame = 0;
  const stop = () => cancelAnimationFrame(frame);
  // Without the stop, the next frame of a slide would overwrite what a finger has just set.
  const moveTo = (position: number) => {
    stop();
    place.set(position);
  };
  const strip: PagePanelStrip = {
    motion,
    position: { get: () => place.get(), set: moveTo },
    reportedRevision: createCell(initial.revision),
    openGesturesBlocked: createCell(false),
    slideTo: (end) => {
      if (matchMedia("(prefers-reduced-motion: reduce)").matches) return moveTo(end);
      stop();
      const start = place.get();
      const startedAt = performance.now();
      const slide = (now: number) => {
        // A frame's timestamp can lie before startedAt, hence the floor at zero. After 110 of 220
        // ms, part is 0.5.
        const part = Math.max(0, now - startedAt) / PANEL_SLIDE.duration;
        // Ends on the exact anchor, not on a rounded sum, and asks for no further frame.
        if (part >= 1) return place.set(end);
        // Asked for first, so that whoever hears of the move can stop it.
        frame = requestAnimationFrame(slide);
        place.set(start + (end - start) * ease(part));
      };
      frame = requestAnimationFrame(slide);
    },
    stop,
    follow: (listener) => {
      listeners.add(listener);
      listener(place.get());
      return () => listeners.delete(listener);
    },
  };
  return strip;
}

export function usePanelStrip(initial: MobilePanelSelection, onReached: (selection: MobilePanelSelection) => void) {
  // Made once, on the first render: later values of `initial` and `onReached` are not taken up, so
  // the first callback has to serve for as long as the component lives.
  const [{ strip, send }] = useState(() => {
    const made = createPagePanelStrip(initial, (moved) => {
      const reached = settlePanels(moved);
      if (reached) onReached(reached);
    });
    return { strip: made, send: (event: MobilePanelTransitionEvent) => sendToPanels(made, event) };
  });
  // A slide still running would go on asking for frames after the component is gone.
  useEffect(() => () => strip.stop(), [strip]);
  return { strip, send };
}
