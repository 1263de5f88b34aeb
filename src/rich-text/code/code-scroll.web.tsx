import type { CodeScrollProps } from "./code-scroll-props";

/** One scroller for both ways: its bar for long lines is always in sight. */
export function CodeScroll({ maxHeight, wraps = false, children }: CodeScrollProps) {
  return (
    <div style={{ maxHeight, overflow: "auto", overscrollBehaviorX: "contain" }}>
      <div style={wraps ? undefined : { width: "max-content", minWidth: "100%" }}>{children}</div>
    </div>
  );
}
