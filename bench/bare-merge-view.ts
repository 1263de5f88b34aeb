/*
 * Shows two texts as a CodeMirror diff, either in one editor or side by side, and offers this to
 * the page as a global. Both forms are read-only, number their lines and mark no changes within a
 * line.
 */
import { MergeView, unifiedMergeView } from "@codemirror/merge";
import { EditorState } from "@codemirror/state";
import { EditorView, lineNumbers } from "@codemirror/view";

/** A diff with nothing around it. */
function openMergeView(
  isSplit: boolean,
  original: string,
  changed: string,
  parent: HTMLElement,
): EditorView | MergeView {
  const look = { "&": { fontSize: "12px", maxHeight: "100%" }, ".cm-content": { lineHeight: "18px" } };
  const extensions = [lineNumbers(), EditorState.readOnly.of(true)];
  if (!isSplit) {
    const diff = unifiedMergeView({ original, mergeControls: false, highlightChanges: false });
    return new EditorView({ parent, doc: changed, extensions: [...extensions, EditorView.theme(look), diff] });
  }
  // The second "&" replaces the whole first one, so maxHeight is gone: here the outer element
  // scrolls both sides together.
  const theme = EditorView.theme({ ...look, "&": { fontSize: "12px" } });
  const [a, b] = [original, changed].map((doc) => ({ doc, extensions: [...extensions, theme] }));
  const view = new MergeView({ parent, a: a!, b: b!, highlightChanges: false });
  Object.assign(view.dom.style, { height: "100%", overflow: "auto" });
  return view;
}

Object.assign(globalThis, { openMergeView });
