import { useState, type ReactNode } from "react";
import { STATUS_RING_PERIOD_MS } from "./status-ring-geometry";

/** At the end of each round of an animation the browser draws the page, to tell it of that. So a round has many turns. */
const TURNS = 1000;
const sheet = `@keyframes ruvak-turning { to { transform: rotate(${TURNS}turn) } }
.ruvak-turning { animation: ruvak-turning ${TURNS * STATUS_RING_PERIOD_MS}ms linear infinite }
@media (prefers-reduced-motion: reduce) { .ruvak-turning { animation: none } }`;

/** The browser turns it, and rests while it is out of sight. One that comes late begins where the others are. */
export function TurningBox({ size, children }: { size: number; children: ReactNode }) {
  const [delay] = useState(() => -(Date.now() % STATUS_RING_PERIOD_MS));
  return (
    <>
      <style href="ruvak-turning" precedence="default">
        {sheet}
      </style>
      <div
        className="ruvak-turning"
        style={{ position: "absolute", width: size, height: size, animationDelay: `${delay}ms` }}
      >
        {children}
      </div>
    </>
  );
}
