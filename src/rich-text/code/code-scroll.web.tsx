import { use } from "react";
import type { CodeScrollProps } from "./code-scroll-props";
import { WrappedCode } from "./wrapped-code";

/** One scroller for both ways: its bar for long lines is always in sight. */
export function CodeScroll({ maxHeight, wraps = false, children }: CodeScrollProps) {
  const isWrapped = use(WrappedCode) || wraps;
  return (
    <div style={{ maxHeight, overflow: "auto", overscrollBehaviorX: "contain" }}>
      <div style={isWrapped ? undefined : { width: "max-content", minWidth: "100%" }}>{children}</div>
    </div>
  );
}
