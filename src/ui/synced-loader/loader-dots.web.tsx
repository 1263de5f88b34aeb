import { useLayoutEffect, useRef } from "react";
import type { LoaderDotsProps } from "./loader-dots-props";
import { getSyncedLoaderDotOpacity, SYNCED_LOADER_DOT_COUNT, SYNCED_LOADER_DURATION_MS } from "./synced-loader-steps";

/**
 * The browser moves the light by itself: a clock of the page's own would have it lay out and paint in every frame, for as
 * long as an agent is at work. All steps stand below each other on one strip, of which one is seen: dots that each shine
 * by themselves would each be a layer of the page.
 */
export function LoaderDots({ dots, isMoving }: LoaderDotsProps) {
  const strip = useRef<HTMLDivElement>(null);
  const last = dots.at(-1)!;
  const width = Math.round(last.left + last.width);
  const height = Math.round(last.top + last.height);
  const length = SYNCED_LOADER_DOT_COUNT * height;
  useLayoutEffect(() => {
    if (!isMoving) return;
    const animation = strip.current!.animate(
      { transform: ["translateY(0)", `translateY(-${length}px)`] },
      { duration: SYNCED_LOADER_DURATION_MS, iterations: Infinity, easing: `steps(${SYNCED_LOADER_DOT_COUNT})` },
    );
    // All count from the same moment, so that no loader is seen at another step than the others.
    animation.startTime = -(performance.timeOrigin % SYNCED_LOADER_DURATION_MS);
    // The document keeps an endless animation, and with it the strip, until it is cancelled.
    return () => animation.cancel();
  }, [isMoving, length]);
  return (
    <div style={{ width, height, overflow: "hidden" }}>
      <div ref={strip} style={{ height: length, backgroundImage: `url("${drawSteps(dots, width, height)}")` }} />
    </div>
  );
}

function drawSteps(dots: LoaderDotsProps["dots"], width: number, height: number): string {
  const circles = dots.flatMap((dot, index) =>
    Array.from({ length: SYNCED_LOADER_DOT_COUNT }, (_, step) => {
      const radius = dot.width / 2;
      const place = `cx="${dot.left + radius}" cy="${step * height + dot.top + radius}" r="${radius}"`;
      return `<circle ${place} fill="${dot.backgroundColor}" opacity="${getSyncedLoaderDotOpacity(step, index)}"/>`;
    }),
  );
  const size = `width="${width}" height="${SYNCED_LOADER_DOT_COUNT * height}"`;
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${circles.join("")}</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(picture)}`;
}
