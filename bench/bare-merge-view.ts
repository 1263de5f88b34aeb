import { unifiedMergeView } from "@codemirror/merge";
import { EditorState } from "@codemirror/state";
import { EditorView, lineNumbers } from "@codemirror/view";

/** A diff with nothing around it. */
function openMergeView(original: string, doc: string, parent: HTMLElement): EditorView {
  const theme = EditorView.theme({ "&": { height: "100%", fontSize: "12px" }, ".cm-content": { lineHeight: "18px" } });
  const diff = unifiedMergeView({ original, mergeControls: false, highlightChanges: false });
  return new EditorView({ parent, doc, extensions: [lineNumbers(), EditorState.readOnly.of(true), theme, diff] });
}

Object.assign(globalThis, { openMergeView });
