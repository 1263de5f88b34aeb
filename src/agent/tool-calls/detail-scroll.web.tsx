import type { DetailScrollProps } from "./detail-scroll-props";

/** One scroller for both ways: its bar for long lines is always in sight. */
export function DetailScroll({ maxHeight, wraps = false, children }: DetailScrollProps) {
  return (
    <div style={{ maxHeight, overflow: "auto", overscrollBehaviorX: "contain" }}>
      <div style={wraps ? undefined : { width: "max-content", minWidth: "100%" }}>{children}</div>
    </div>
  );
}
