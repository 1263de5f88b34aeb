import {
  EditorSelection,
  EditorState,
  RangeSetBuilder,
  RangeValue,
  type Extension,
  type Text,
} from "@codemirror/state";
import { Decoration, EditorView, ViewPlugin, type DecorationSet, type PluginValue } from "@codemirror/view";

class LineEnd extends RangeValue {}
const lineEnd = new LineEnd();
const hidden = Decoration.replace({});

/**
 * Hides the "\r" at the end of lines, and joins each one to its line break, so that the cursor passes both in one
 * step.
 */
class LineEnds implements PluginValue {
  decorations: DecorationSet = Decoration.none;
  atoms = new RangeSetBuilder<RangeValue>().finish();

  constructor(view: EditorView) {
    this.update({ view });
  }

  update({ view }: { view: EditorView }): void {
    const { doc } = view.state;
    const decorations = new RangeSetBuilder<Decoration>();
    const atoms = new RangeSetBuilder<RangeValue>();
    for (const { from, to } of view.visibleRanges) {
      for (let line = doc.lineAt(from); ; line = doc.lineAt(line.to + 1)) {
        if (line.text.endsWith("\r") && line.to < doc.length) {
          decorations.add(line.to - 1, line.to, hidden);
          atoms.add(line.to - 1, line.to + 1, lineEnd);
        }
        if (line.to >= to) break;
      }
    }
    this.decorations = decorations.finish();
    this.atoms = atoms.finish();
  }
}

const isWithinLineEnd = (text: Text, position: number) => text.sliceString(position - 1, position + 1) === "\r\n";

/** For a text whose lines are parted by "\n" alone while some end with "\r": what is typed never comes between the two. */
export const mixedLineEnds: Extension = [
  EditorState.lineSeparator.of("\n"),
  EditorView.clipboardInputFilter.of((text) => text.replaceAll(/\r\n?/g, "\n")),
  ViewPlugin.fromClass(LineEnds, {
    decorations: (plugin) => plugin.decorations,
    provide: (plugin) => EditorView.atomicRanges.of((view) => view.plugin(plugin)?.atoms ?? Decoration.none),
  }),
  EditorState.transactionFilter.of((transaction) => {
    if (!transaction.docChanged && !transaction.selection) return transaction;
    const { newDoc, newSelection } = transaction;
    const { ranges, mainIndex } = newSelection;
    if (!ranges.some(({ anchor, head }) => isWithinLineEnd(newDoc, anchor) || isWithinLineEnd(newDoc, head)))
      return transaction;
    const moved = (position: number) => (isWithinLineEnd(newDoc, position) ? position - 1 : position);
    const selection = EditorSelection.create(
      ranges.map(({ anchor, head }) => EditorSelection.range(moved(anchor), moved(head))),
      mainIndex,
    );
    return [transaction, { selection, sequential: true }];
  }),
];
