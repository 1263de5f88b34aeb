/*
 * Keeps one small badge and one screen-reader text on top of a painted diff. An effect puts native
 * listeners on the scrolling view. Pointer moves are resolved to a line by the selection and key
 * presses by the line cursor, and both end in `placeMark`, which writes straight to the badge's
 * style, so moving it changes no React state. The badge itself takes no pointer events: a press on
 * the view only hides it here, while the cursor is given `onStartComment` to call.
 */
import { useLayoutEffect, useRef, type CSSProperties, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import { Plus } from "@/ui/icons";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import { useStableEvent } from "@/ui/use-stable-event";
import type { DiffHit } from "../model/selection";
import { LineCursor } from "./line-cursor";
import { isOnLines, type TextSelection } from "./text-selection";

interface Props {
  /** What scrolls, with the mark in it. */
  view: RefObject<HTMLElement | null>;
  selection: TextSelection;
  onStartComment: (target: ReviewTarget) => void;
}

const SIZE = 20;
/** Beyond the edge between the numbers and the code. */
const OVERHANG = 5;

/**
 * Shows at a line's number that a press there begins a comment: under the pointer, or where the keyboard has come to. Moves
 * without being drawn anew.
 */
export function AddCommentMark({ view, selection, onStartComment }: Props) {
  const { t } = useTranslation();
  const mark = useRef<HTMLDivElement>(null);
  const spoken = useRef<HTMLDivElement>(null);
  const describe = useStableEvent(({ lineNumber, content }: ReviewTarget) =>
    [t("review.comment.add"), lineNumber, content].join(", "),
  );
  const { colors } = useThemeWhileActive();
  // Ends before the view is taken out of the page, which takes the focus from it.
  useLayoutEffect(() => {
    const element = view.current!;
    const listening = new AbortController();
    const { signal } = listening;
    const move = (event: PointerEvent) => {
      // Only a mouse with no button held shows the badge, so touches and drags across the text
      // hide it.
      const mayShow = event.pointerType === "mouse" && event.buttons === 0 && isOnLines(event);
      placeMark(mark.current!, mayShow ? selection.findLine(event) : null);
    };
    element.addEventListener("pointermove", move, { signal });
    element.addEventListener("pointerdown", () => placeMark(mark.current!, null), { signal });
    element.addEventListener("pointerleave", () => placeMark(mark.current!, null), { signal });
    // The text is set by hand because React renders no children in that element. A null hit, or
    // one without a target, empties it.
    const onMove = (hit: DiffHit | null) => {
      placeMark(mark.current!, hit);
      spoken.current!.textContent = hit?.target ? describe(hit.target) : "";
    };
    const cursor = new LineCursor({ view: element, selection, onMove, onStartComment });
    // Keys pressed inside a comment's editor or on a header's button bubble up to the view too;
    // comparing the target leaves those alone.
    const press = (event: KeyboardEvent) => event.target === element && cursor.press(event);
    element.addEventListener("keydown", press, { signal });
    element.addEventListener("blur", () => cursor.leave(), { signal });
    return () => listening.abort();
  }, [view, selection, onStartComment, describe]);
  return (
    <>
      <div ref={mark} aria-hidden data-testid="diff-add-comment" style={{ ...styles.mark, background: colors.accent }}>
        <Plus size={14} color={colors.accentForeground} />
      </div>
      <div ref={spoken} aria-live="polite" style={styles.spoken} />
    </>
  );
}

function placeMark({ style }: HTMLElement, hit: DiffHit | null): void {
  style.visibility = hit?.target ? "visible" : "hidden";
  // A hidden badge keeps its old position, since nothing below runs for it.
  if (!hit?.target || hit.row.kind !== "line") return;
  const { body, bodyTop } = hit.file;
  const { typography, viewportWidth } = body!.look;
  // In a row of two cells, 800 wide, cell 1 starts at 1 * 800 / 2 = 400; a single cell starts at
  // 0.
  const column = (hit.position.cellIndex * viewportWidth) / hit.row.cells.length;
  // With a gutter of 50 in the first column, left is 0 + 50 + 5 - 20 = 35, so the badge ends at
  // 55.
  const left = column + body!.gutterWidth + OVERHANG - SIZE;
  // Centred on the line: at a line height of 18 the badge starts 1 above it.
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
  spoken: { position: "absolute", width: 1, height: 1, overflow: "hidden", clipPath: "inset(50%)" },
} satisfies Record<string, CSSProperties>;
