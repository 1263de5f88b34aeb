import { useEffect, useEffectEvent, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import { isInHoverSafeZone } from "./hover-safe-zone";

interface Options {
  enabled: boolean;
  triggerRef: RefObject<HostInstance | null>;
  contentRef: RefObject<HostInstance | null>;
  onEnterSafeZone: () => void;
  onLeaveSafeZone: () => void;
}

/** Tells when the pointer comes into and leaves the area in which a surface that opened by hovering should stay. */
export function useHoverSafeZone({ enabled, triggerRef, contentRef, onEnterSafeZone, onLeaveSafeZone }: Options): void {
  const report = useEffectEvent((isInside: boolean) => (isInside ? onEnterSafeZone() : onLeaveSafeZone()));
  useEffect(() => {
    if (!enabled) return;
    let wasInside: boolean | undefined;
    const settle = (isInside: boolean) => {
      // Leaving the trigger for the surface begins to close it, so each move inside has to say that it stays.
      if (isInside || wasInside !== false) report(isInside);
      wasInside = isInside;
    };
    const track = ({ clientX, clientY }: PointerEvent) => {
      const trigger = domElement(triggerRef.current)?.getBoundingClientRect();
      const content = domElement(contentRef.current)?.getBoundingClientRect();
      if (trigger && content) settle(isInHoverSafeZone(clientX, clientY, trigger, content));
    };
    const leavePage = () => settle(false);
    document.addEventListener("pointermove", track);
    document.documentElement.addEventListener("pointerleave", leavePage);
    return () => {
      document.removeEventListener("pointermove", track);
      document.documentElement.removeEventListener("pointerleave", leavePage);
    };
  }, [enabled, triggerRef, contentRef]);
}
