import { useRef, useState, type CSSProperties, type KeyboardEvent, type PointerEvent } from "react";
import { useUnistyles } from "react-native-unistyles";
import {
  SIDEBAR_RESIZE_ACTIVATION_OFFSET,
  SIDEBAR_RESIZE_FAIL_OFFSET,
} from "@/chrome/window/sidebar-resize-handle-geometry";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import type { SplitDirection } from "@/session/workspace-layout/layout";
import { startResizeHandleDrag, type ResizeHandleDrag } from "./resize-drag";

interface Props {
  label: string;
  testID: string;
  /** That of the neighbours: "horizontal" for two side by side. */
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
  /** Where the border is. */
  style: CSSProperties;
}

const HIGHLIGHT = 3;
const HOVER_DELAY = 150;
/** How far a press of an arrow key moves the border, as a share of the group. */
const KEY_STEP = 0.02;
const FORWARD_KEYS = ["ArrowRight", "ArrowDown"];
const BACKWARD_KEYS = ["ArrowLeft", "ArrowUp"];

interface PointerDrag {
  x: number;
  y: number;
  groupSize: number;
  /** Missing while it is not clear yet whether a finger drags the border or scrolls. */
  drag?: ResizeHandleDrag;
}

/** The border between two neighbours, which a pointer or the arrow keys can move. */
export function ResizeHandle(props: Props) {
  const { direction, hitAreaAlignment = "center", groupId, index, sizes, style } = props;
  const { colors } = useUnistyles().theme;
  const hasFinePointer = useHasFinePointer();
  const pointer = useRef<PointerDrag>(undefined);
  const [isDragging, setIsDragging] = useState(false);
  const [isHovered, setIsHovered] = useState(false);
  const hover = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isRow = direction === "horizontal";

  const start = () =>
    startResizeHandleDrag({
      sizes,
      index,
      preview: (next) => props.onPreviewResizeSplit(groupId, next),
      commit: (next) => props.onResizeSplit(groupId, next),
    });

  function down(event: PointerEvent<HTMLDivElement>) {
    const groupSize = props.measureGroup();
    if (pointer.current || groupSize <= 0 || event.button !== 0) return;
    event.stopPropagation();
    event.currentTarget.setPointerCapture(event.pointerId);
    const isFinger = event.pointerType === "touch";
    pointer.current = { x: event.clientX, y: event.clientY, groupSize, ...(!isFinger && { drag: start() }) };
    setIsDragging(true);
  }
  function move(event: PointerEvent) {
    const held = pointer.current;
    if (!held) return;
    const [x, y] = [event.clientX - held.x, event.clientY - held.y];
    const [along, across] = isRow ? [x, y] : [y, x];
    if (!held.drag) {
      if (Math.abs(across) > SIDEBAR_RESIZE_FAIL_OFFSET) return end();
      if (Math.abs(along) < SIDEBAR_RESIZE_ACTIVATION_OFFSET) return;
      held.drag = start();
    }
    held.drag.move(along / held.groupSize);
  }
  function end() {
    const held = pointer.current;
    pointer.current = undefined;
    setIsDragging(false);
    held?.drag?.finish();
  }
  function pressKey(event: KeyboardEvent) {
    const step = Number(FORWARD_KEYS.includes(event.key)) - Number(BACKWARD_KEYS.includes(event.key));
    if (step === 0) return;
    event.preventDefault();
    event.stopPropagation();
    const drag = start();
    drag.move(step * KEY_STEP);
    drag.finish();
  }

  const thickness = hasFinePointer ? 10 : 24;
  const offset = hitAreaAlignment === "end" ? 0 : -thickness / 2;
  const isLit = isDragging || isHovered;
  const share = (sizes[index] ?? 0) / ((sizes[index] ?? 0) + (sizes[index + 1] ?? 0) || 1);
  const line = isRow ? { width: 1, height: "100%" } : { width: "100%", height: 1 };
  const highlight = isRow
    ? { width: HIGHLIGHT, height: "100%", left: -1 }
    : { width: "100%", height: HIGHLIGHT, top: -1 };
  const area: CSSProperties = isRow
    ? { left: offset, width: thickness, top: 0, height: "100%", cursor: "col-resize" }
    : { top: offset, height: thickness, left: 0, width: "100%", cursor: "row-resize" };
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
          justifyContent: "center",
          touchAction: "none",
          ...area,
        }}
        onPointerDown={down}
        onPointerMove={move}
        onPointerUp={end}
        onPointerCancel={end}
        onPointerEnter={() => {
          hover.current = setTimeout(() => setIsHovered(true), HOVER_DELAY);
        }}
        onPointerLeave={() => {
          clearTimeout(hover.current);
          setIsHovered(false);
        }}
        onKeyDown={pressKey}
      >
        {!hasFinePointer && (
          <div style={{ ...grip, borderRadius: 2, backgroundColor: colors.foreground, opacity: isLit ? 0.3 : 0.12 }} />
        )}
      </div>
    </div>
  );
}
