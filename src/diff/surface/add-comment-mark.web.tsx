import { useEffect, useRef, type CSSProperties, type RefObject } from "react";
import { Plus } from "@/ui/icons";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import type { DiffHit } from "../model/selection";
import { isOnLines, type TextSelection } from "./text-selection";

interface Props {
  /** What scrolls, with the mark in it. */
  view: RefObject<HTMLElement | null>;
  selection: TextSelection;
}

const SIZE = 20;
/** Beyond the edge between the numbers and the code. */
const OVERHANG = 5;

/** Shows at a line's number, under the pointer, that a press there begins a comment. Moves without being drawn anew. */
export function AddCommentMark({ view, selection }: Props) {
  const mark = useRef<HTMLDivElement>(null);
  const { colors } = useThemeWhileActive();
  useEffect(() => {
    const element = view.current!;
    const listening = new AbortController();
    const { signal } = listening;
    const move = (event: PointerEvent) => {
      const mayShow = event.pointerType === "mouse" && event.buttons === 0 && isOnLines(event);
      placeMark(mark.current!, mayShow ? selection.findLine(event) : null);
    };
    element.addEventListener("pointermove", move, { signal });
    element.addEventListener("pointerdown", () => placeMark(mark.current!, null), { signal });
    element.addEventListener("pointerleave", () => placeMark(mark.current!, null), { signal });
    return () => listening.abort();
  }, [view, selection]);
  return (
    <div ref={mark} aria-hidden data-testid="diff-add-comment" style={{ ...styles.mark, background: colors.accent }}>
      <Plus size={14} color={colors.accentForeground} />
    </div>
  );
}

function placeMark({ style }: HTMLElement, hit: DiffHit | null): void {
  style.visibility = hit?.target ? "visible" : "hidden";
  if (!hit?.target || hit.row.kind !== "line") return;
  const { body, bodyTop } = hit.file;
  const { typography, viewportWidth } = body!.look;
  const column = (hit.position.cellIndex * viewportWidth) / hit.row.cells.length;
  const left = column + body!.gutterWidth + OVERHANG - SIZE;
  const top = bodyTop + hit.row.top + (typography.lineHeight - SIZE) / 2;
  style.transform = `translate(${left}px, ${top}px)`;
}

const styles = {
  mark: {
    position: "absolute",
    top: 0,
    left: 0,
    width: SIZE,
    height: SIZE,
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 4,
    visibility: "hidden",
    pointerEvents: "none",
  },
} satisfies Record<string, CSSProperties>;
