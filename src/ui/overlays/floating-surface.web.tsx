import { useLayoutEffect, useRef } from "react";
import { View, type HostInstance } from "react-native";
import { domElement } from "../dom-element";
import { mergeRefs } from "../merge-refs";
import { floatingLook } from "./floating-look";
import type { FloatingSurfaceProps } from "./floating-surface-props";

const clear = { opacity: 0 };

/** Lets a copy of what React is about to remove fade in its place. */
function fadeOut(element: HTMLElement, duration: number): void {
  const ghost = element.cloneNode(true) as HTMLElement;
  // The copy must not be found, read out or pressed.
  ghost.inert = true;
  for (const copy of [ghost, ...ghost.querySelectorAll("*")])
    for (const attribute of ["id", "role", "data-testid"]) copy.removeAttribute(attribute);
  element.after(ghost);
  ghost.animate(clear, { duration, fill: "forwards" }).addEventListener("finish", () => ghost.remove());
}

/** A raised surface that may fade in and out. The browser does that alone: the animation kit is a large one. */
export function FloatingSurface({ ref, style, frameStyle, fadeMs, ...view }: FloatingSurfaceProps) {
  const surface = useRef<HostInstance>(null);
  useLayoutEffect(() => {
    const element = domElement(surface.current);
    if (!element || !fadeMs || matchMedia("(prefers-reduced-motion: reduce)").matches) return;
    element.animate([clear, {}], fadeMs);
    return () => fadeOut(element, fadeMs);
  }, [fadeMs]);
  return <View {...view} ref={mergeRefs(surface, ref)} style={[floatingLook.surface, style, frameStyle]} />;
}
