import { isolateHistory } from "@codemirror/commands";
import {
  Annotation,
  MapMode,
  RangeSet,
  RangeValue,
  StateField,
  Transaction,
  type EditorState,
  type Text,
  type TransactionSpec,
} from "@codemirror/state";
import { changesBetween } from "./changes-between";

/** Marks what comes from the host. */
export const followed = Annotation.define<true>();

/** A stretch that was typed here. What others write at its edges does not belong to it. */
class Typed extends RangeValue {
  override startSide = 1;
  override endSide = -1;
  override mapMode = MapMode.TrackDel;
}
const typed = new Typed();

/** Which parts of the text were typed in this editor. */
export const typedParts = StateField.define<RangeSet<Typed>>({
  create: () => RangeSet.empty,
  update(parts, transaction) {
    if (!transaction.docChanged) return parts;
    let next = parts.map(transaction.changes);
    if (transaction.annotation(followed)) return next;
    transaction.changes.iterChangedRanges((_from, _to, start, end) => {
      if (start === end) return;
      let [from, to] = [start, end];
      next.between(start, end, (before, after) => {
        [from, to] = [Math.min(from, before), Math.max(to, after)];
      });
      // One stretch for a sentence, and not one for each letter.
      next = next.update({ filterFrom: from, filterTo: to, filter: () => false, add: [typed.range(from, to)] });
    });
    return next;
  },
});

/**
 * What leads to another text of the host, which is no edit and no step that can be taken back. Only where it takes away what
 * was typed here, as a program does that writes from an older copy, an undo brings that back.
 */
export function followText(state: EditorState, text: Text): TransactionSpec[] {
  const parts = state.field(typedParts);
  const isLoss = ({ from, to }: { from: number; to: number }) => {
    let isFound = false;
    parts.between(from, to, (start, end) => void (isFound ||= start < to && end > from));
    return isFound;
  };
  const changes = changesBetween(state.doc, text);
  const quiet = state.changes(changes.filter((change) => !isLoss(change)));
  const losses = state.changes(changes.filter(isLoss)).map(quiet);
  return [
    { changes: quiet, annotations: [followed.of(true), Transaction.addToHistory.of(false)] },
    { changes: losses, annotations: [followed.of(true), isolateHistory.of("full")] },
  ].filter((step) => !step.changes.empty);
}
