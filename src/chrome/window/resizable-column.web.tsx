/*
 * Resizes a column in the browser by writing its width straight to the DOM element during a drag.
 * The handle owns the drag and hover state, so its changes redraw the handle and not the column's
 * children. Pointer, arrow keys and Escape all go through the same start, move and finish, and
 * onResize hears only the end result.
 */
import { useRef, type CSSProperties } from "react";
import { View, type HostInstance } from "react-native";
import { useUnistyles } from "react-native-unistyles";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { domElement } from "@/ui/dom-element";
import type { ResizableColumnProps } from "./resizable-column-props";
import { resolveSidebarResizeHandleGeometry } from "./sidebar-resize-handle-geometry";
import { useBorderDrag, type BorderDrag } from "./use-border-drag";

/** A column beside the content, as wide as the person drags it. While it is dragged nothing is drawn anew. */
export function ResizableColumn({ width, fitWidth, onResize, style, children, ...handle }: ResizableColumnProps) {
  const column = useRef<HostInstance>(null);
  const direction = handle.edge === "right" ? 1 : -1;
  // Each drag measures from the width at its start, because distances are totals and not steps. At
  // a left edge, 320 with a distance of -30 asks for 320 + 30 = 350.
  function start(): BorderDrag {
    let dragged = width;
    return {
      move(distance) {
        dragged = fitWidth(width + direction * distance);
        domElement(column.current)!.style.width = `${dragged}px`;
      },
      // Escape moves by 0 before it finishes, which brings a width that already fitted back to
      // itself, so nothing is reported.
      finish() {
        if (dragged !== width) onResize(dragged);
      },
    };
  }
  // The limits for screen readers come from fitting 0 and Infinity, so fitWidth has to clamp such
  // values to finite widths.
  return (
    <View ref={column} style={[style, inlineDynamicStyle({ width })]}>
      {children}
      <SidebarResizeHandle {...handle} start={start} now={width} min={fitWidth(0)} max={fitWidth(Infinity)} />
    </View>
  );
}

interface HandleProps extends Pick<ResizableColumnProps, "edge" | "label" | "testID"> {
  start: () => BorderDrag;
  now: number;
  min: number;
  max: number;
}

/**
 * In milliseconds; a pointer that merely crosses the border within this time does not light it.
 */
const HOVER_DELAY = 100;

function SidebarResizeHandle({ edge, label, testID, start, now, min, max }: HandleProps) {
  const { colors } = useUnistyles().theme;
  const hasFinePointer = useHasFinePointer();
  const { isDragging, isHovered, handlers } = useBorderDrag({ axis: "x", start, hoverDelay: HOVER_DELAY });
  const { edgeOffset, width, height } = resolveSidebarResizeHandleGeometry(hasFinePointer);
  // For a mouse the area is 10 px wide and lies half outside the edge, at full height. For touch
  // it is 88 high, and 50% - 44px centres it. Without touchAction "none" the browser could take
  // the finger's movement for scrolling and cancel the pointer.
  const area: CSSProperties = {
    position: "absolute",
    [edge]: edgeOffset,
    width,
    top: height === null ? 0 : `calc(50% - ${height / 2}px)`,
    height: height ?? "100%",
    zIndex: 10,
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    touchAction: "none",
    cursor: "col-resize",
  };
  // The tab index lets the arrow keys reach the handle, and also makes it match the controls that
  // the titlebar's drag region leaves out.
  return (
    <div
      data-testid={testID}
      role="separator"
      tabIndex={0}
      aria-label={label}
      aria-orientation="vertical"
      aria-valuenow={Math.round(now)}
      aria-valuemin={min}
      aria-valuemax={max}
      style={area}
      {...handlers}
    >
      {hasFinePointer
        ? (isHovered || isDragging) && (
            <div
              data-testid={`${testID}-highlight`}
              style={{ width: 1, height: "100%", backgroundColor: colors.foreground, opacity: 0.25 }}
            />
          )
        : isDragging && (
            <div
              data-testid={`${testID}-grip`}
              style={{ width: 4, height: 36, borderRadius: 2, backgroundColor: colors.foreground, opacity: 0.3 }}
            />
          )}
    </div>
  );
}
