/*
 * Scrolls the diff just far enough to uncover the bottom of the open comment editor. This happens
 * when an editor opens for another target and when the keyboard has come to rest.
 */
import { useEffect, type RefObject } from "react";
import { Dimensions, type HostInstance } from "react-native";
import { scheduleOnRN, useAnimatedReaction, type SharedValue } from "@/ui/animation";
import { useKeyboardShift } from "@/ui/keyboard/keyboard-shift";
import { useStableEvent } from "@/ui/use-stable-event";
import type { DiffDocumentModel } from "../model/diff-document";
import type { ReviewActions } from "../reviews/review-actions";
import { findEditorBottom } from "./find-editor-bottom";

interface View {
  content: RefObject<HostInstance | null>;
  height: number;
  scrollTop: Pick<SharedValue<number>, "get">;
  scrollTo: (top: number) => void;
}

/** Keeps the comment that is being written in view: it opens below its line, and the keyboard comes up over it. */
export function useEditorInView(
  model: DiffDocumentModel,
  reviewActions: ReviewActions | undefined,
  { content, height, scrollTop, scrollTo }: View,
): void {
  const { editor, unsaved } = reviewActions ?? {};
  const { shift, isMoving } = useKeyboardShift();
  const show = useStableEvent((covered: number) => {
    const bottom = findEditorBottom(model, editor);
    // The person has left the field, and may be reading elsewhere.
    if (bottom === null || unsaved?.cursor === null) return;
    content.current?.measure((_x, _y, _width, _height, _left, top) => {
      // The visible part ends at the view's bottom or the keyboard's top, whichever is higher.
      // With a view ending at 700, a window of 800 and 300 covered, the end is 500; an editor
      // bottom at 600 leaves 100 to scroll.
      const end = Math.min(top + scrollTop.get() + height, Dimensions.get("window").height - covered);
      const hidden = top + bottom - end;
      if (hidden > 0) scrollTo(scrollTop.get() + hidden);
    });
  });
  // Counts as 0 while the keyboard moves, so show runs once at the end and not on each frame.
  useAnimatedReaction(
    () => (isMoving.get() ? 0 : shift.get()),
    (covered, before) => {
      if (covered > 0 && covered !== before) scheduleOnRN(show, covered);
    },
  );
  // A new editor object for the same target does not scroll again.
  const key = editor?.target.key;
  useEffect(() => {
    if (key !== undefined) show(shift.get());
  }, [key, show, shift]);
}
