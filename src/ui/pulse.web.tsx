import type { ReactNode } from "react";

const sheet = `@keyframes ruvak-pulse { from { opacity: 0.4 } to { opacity: 0.8 } }
.ruvak-pulse { opacity: 0.6; animation: ruvak-pulse 1s ease-in-out infinite alternate }
@media (prefers-reduced-motion: reduce) { .ruvak-pulse { animation: none } }`;

/** Lets what stands in for something fade to and fro, so that it is not taken for the thing itself. */
export function Pulse({ children }: { children: ReactNode }) {
  return (
    <>
      <style href="ruvak-pulse" precedence="default">
        {sheet}
      </style>
      <div className="ruvak-pulse">{children}</div>
    </>
  );
}
