import type { CSSProperties } from "react";
import { useUnistyles } from "react-native-unistyles";
import { useBorderDrag } from "@/chrome/window/use-border-drag";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import type { SplitDirection } from "@/session/workspace-layout/layout";
import { useStableEvent } from "@/ui/use-stable-event";
import { startResizeHandleDrag } from "./resize-drag";

interface Props {
  label: string;
  testID: string;
  /** How the neighbours stand: "horizontal" for two side by side. */
  direction: SplitDirection;
  /** "end" keeps clear of what lies before the border, such as a scroll bar. */
  hitAreaAlignment?: "center" | "end";
  groupId: string;
  index: number;
  sizes: readonly number[];
  /** In px, along the direction. Asked for when a drag begins. */
  measureGroup: () => number;
  onPreviewResizeSplit: (groupId: string, sizes: number[]) => void;
  onResizeSplit: (groupId: string, sizes: number[]) => void;
  /** Places it on the border. */
  style: CSSProperties;
}

const HIGHLIGHT = 3;
const HOVER_DELAY = 150;
/** Fingers have only the middle of the border, so that its neighbours get the taps beside it. */
const TOUCH_AREA = { thickness: 24, length: 88 };

/** The border between two neighbours, which a pointer or the arrow keys can move. */
export function ResizeHandle(props: Props) {
  const { direction, hitAreaAlignment = "center", groupId, index, sizes, style } = props;
  const { colors } = useUnistyles().theme;
  const hasFinePointer = useHasFinePointer();
  const isRow = direction === "horizontal";
  // An agent may open a tab meanwhile: the sizes are shown on what is there by then.
  const preview = useStableEvent(props.onPreviewResizeSplit);
  const { isDragging, isHovered, handlers } = useBorderDrag({
    axis: isRow ? "x" : "y",
    hoverDelay: HOVER_DELAY,
    start() {
      const groupSize = props.measureGroup();
      if (groupSize <= 0) return null;
      const drag = startResizeHandleDrag({
        sizes,
        index,
        preview: (next) => preview(groupId, next),
        commit: (next) => props.onResizeSplit(groupId, next),
      });
      return { move: (distance) => drag.move(distance / groupSize), finish: drag.finish };
    },
  });

  const thickness = hasFinePointer ? 10 : TOUCH_AREA.thickness;
  const offset = hitAreaAlignment === "end" ? 0 : -thickness / 2;
  const isLit = isDragging || isHovered;
  const [own = 0, next = 0] = sizes.slice(index, index + 2);
  const share = own / (own + next || 1);
  const line = isRow ? { width: 1, height: "100%" } : { width: "100%", height: 1 };
  const highlight = isRow
    ? { width: HIGHLIGHT, height: "100%", left: -1 }
    : { width: "100%", height: HIGHLIGHT, top: -1 };
  const length = hasFinePointer ? "100%" : `min(100%, ${TOUCH_AREA.length}px)`;
  const start = `calc((100% - ${length}) / 2)`;
  const area: CSSProperties = isRow
    ? { left: offset, width: thickness, top: start, height: length, cursor: "col-resize" }
    : { top: offset, height: thickness, left: start, width: length, cursor: "row-resize" };
  const grip = isRow ? { width: 4, height: 36 } : { width: 36, height: 4 };
  return (
    <div style={{ position: "absolute", zIndex: 1, ...style }}>
      <div style={{ position: "absolute", backgroundColor: colors.border, ...line }} />
      {isLit && (
        <div
          data-testid={`${props.testID}-highlight`}
          style={{ position: "absolute", pointerEvents: "none", backgroundColor: colors.accent, ...highlight }}
        />
      )}
      <div
        data-testid={props.testID}
        role="separator"
        tabIndex={0}
        aria-label={props.label}
        aria-orientation={isRow ? "vertical" : "horizontal"}
        aria-valuenow={Math.round(share * 100)}
        style={{
          position: "absolute",
          display: "flex",
          alignItems: "center",
          // Close to the border, so that it lies over no icon or text of the pane.
          justifyContent: hitAreaAlignment === "end" ? "flex-start" : "center",
          touchAction: "none",
          ...area,
        }}
        {...handlers}
      >
        {!hasFinePointer && (
          <div style={{ ...grip, borderRadius: 2, backgroundColor: colors.foreground, opacity: isLit ? 0.3 : 0.12 }} />
        )}
      </div>
    </div>
  );
}
