/*
 * Fades or shifts a DOM element by writing its inline style whenever the strip reports a position,
 * with no React render.
 */
import { useLayoutEffect, useRef } from "react";
import { View, type HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";
import { useMobilePanelsRuntime } from "./mobile-panels-provider";
import type { MovedViewProps } from "./moved-view-props";

/** Follows the strip of panels without being drawn anew. */
export function MovedView({ getLook, ...view }: MovedViewProps) {
  const { strip, windowWidth } = useMobilePanelsRuntime();
  const moved = useRef<HostInstance>(null);
  // What follow returns becomes the effect's cleanup, so a new width, look or strip ends the old
  // subscription before the next one starts.
  useLayoutEffect(
    () =>
      strip.follow((position) => {
        const element = domElement(moved.current);
        if (!element) return;
        const look = getLook(position, windowWidth);
        if ("opacity" in look) element.style.opacity = String(look.opacity);
        else element.style.transform = `translateX(${look.translateX}px)`;
      }),
    [strip, getLook, windowWidth],
  );
  return <View ref={moved} {...view} />;
}
