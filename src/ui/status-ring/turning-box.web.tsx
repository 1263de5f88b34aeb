import { useState, type ReactNode } from "react";
import { STATUS_RING_PERIOD_MS } from "./status-ring-geometry";

const sheet = `@keyframes ruvak-turning { to { transform: rotate(360deg) } }
.ruvak-turning { animation: ruvak-turning ${STATUS_RING_PERIOD_MS}ms linear infinite }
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
