import type { AnimationEvent, ReactNode } from "react";
import { STATUS_RING_PERIOD_MS } from "./status-ring-geometry";

/** At the end of each round of an animation the browser draws the page, to tell it of that. So a round has many turns. */
const TURNS = 1000;
const sheet = `@keyframes ruvak-turning { to { transform: rotate(${TURNS}turn) } }
.ruvak-turning { animation: ruvak-turning ${TURNS * STATUS_RING_PERIOD_MS}ms linear infinite }
@media (prefers-reduced-motion: reduce) { .ruvak-turning { animation: none } }`;

/** As if it had turned since the page was opened: one that comes late, or back into sight, is where the others are. */
function fallIntoStep({ currentTarget }: AnimationEvent): void {
  for (const animation of currentTarget.getAnimations()) animation.startTime = 0;
}

/** The browser turns it, and rests while it is out of sight. */
export function TurningBox({ size, children }: { size: number; children: ReactNode }) {
  return (
    <>
      <style href="ruvak-turning" precedence="default">
        {sheet}
      </style>
      <div
        className="ruvak-turning"
        style={{ position: "absolute", width: size, height: size }}
        onAnimationStart={fallIntoStep}
      >
        {children}
      </div>
    </>
  );
}
