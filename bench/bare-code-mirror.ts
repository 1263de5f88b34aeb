/*
 * Puts a plain CodeMirror editor over the lower right quarter of the page, as a measure for the
 * app's own.
 */
import { defaultKeymap, history } from "@codemirror/commands";
import { EditorView, keymap, lineNumbers } from "@codemirror/view";

/** An editor with nothing around it, over the app. */
function openBareEditor(doc: string): EditorView {
  const parent = Object.assign(document.createElement("div"), { id: "bare" });
  Object.assign(parent.style, { position: "fixed", inset: "0 0 50% 50%", zIndex: "9999", background: "white" });
  document.body.append(parent);
  const theme = EditorView.theme({ "&": { height: "100%" } });
  const extensions = [lineNumbers(), history(), keymap.of(defaultKeymap), EditorView.lineWrapping, theme];
  return new EditorView({ parent, doc, extensions });
}

// Bundled as an iife, its names stay inside, so a script in the page reaches it only as a global.
Object.assign(globalThis, { openBareEditor });
