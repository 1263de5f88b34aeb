import { useLayoutEffect, useRef, type CSSProperties } from "react";
import type { LoaderDotsProps } from "./loader-dots-props";
import { getSyncedLoaderDotOpacity, SYNCED_LOADER_DOT_COUNT, SYNCED_LOADER_DURATION_MS } from "./synced-loader-steps";

/**
 * The browser moves the light by itself: a clock of the page's own would have it lay out and paint in every frame, for as
 * long as an agent is at work.
 */
export function LoaderDots({ dots, isMoving }: LoaderDotsProps) {
  const box = useRef<HTMLDivElement>(null);
  const animations = useRef<Animation[]>([]);
  useLayoutEffect(() => {
    if (!isMoving) return;
    if (animations.current.length === 0) animations.current = [...box.current!.children].map(animateDot);
    // All count from the same moment, so that no loader is seen at another step than the others.
    const start = -(performance.timeOrigin % SYNCED_LOADER_DURATION_MS);
    for (const animation of animations.current) animation.startTime = start;
    return () => {
      for (const animation of animations.current) animation.pause();
    };
  }, [isMoving]);
  // The document keeps an endless animation, and with it the dots, until it is cancelled.
  useLayoutEffect(
    () => () => {
      for (const animation of animations.current) animation.cancel();
      animations.current = [];
    },
    [],
  );
  return (
    <div ref={box}>
      {dots.map((look, index) => (
        <div key={index} style={{ ...(look as CSSProperties), opacity: getSyncedLoaderDotOpacity(0, index) }} />
      ))}
    </div>
  );
}

function animateDot(dot: Element, index: number): Animation {
  const steps = Array.from({ length: SYNCED_LOADER_DOT_COUNT + 1 }, (_, step) => step % SYNCED_LOADER_DOT_COUNT);
  return dot.animate(
    steps.map((step) => ({ opacity: getSyncedLoaderDotOpacity(step, index), easing: "step-end" })),
    { duration: SYNCED_LOADER_DURATION_MS, iterations: Infinity },
  );
}
