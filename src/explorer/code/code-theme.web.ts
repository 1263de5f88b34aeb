import { syntaxHighlighting } from "@codemirror/language";
import type { Extension } from "@codemirror/state";
import { EditorView } from "@codemirror/view";
import { staticSyntaxHighlighter } from "@/base/code/highlight-code";
import type { FileViewTheme } from "./file-view-theme";

export const codeClasses = syntaxHighlighting(staticSyntaxHighlighter);

const known = new Map<string, Extension>();

/** The same for equal looks: CodeMirror keeps the rules of every theme that it has met. */
export function getCodeTheme(theme: FileViewTheme): Extension {
  const key = JSON.stringify(theme);
  const extension = known.get(key) ?? buildCodeTheme(theme);
  known.set(key, extension);
  return extension;
}

function buildCodeTheme(theme: FileViewTheme): Extension {
  const { background, foreground, foregroundMuted, cursor, border, selection, monoFont, codeFontSize, syntax } = theme;
  // The rule for headings stands last and so wins: whatever stands in a heading has its colour.
  const { heading, ...others } = syntax;
  const colors = Object.entries({ ...others, heading }).map(([name, color]) => [`.cm-line .${name}`, { color }]);
  const selected = { backgroundColor: `${selection} !important` };
  const parts = {
    ".cm-scroller": { fontFamily: monoFont, lineHeight: "1.45", overflow: "auto" },
    ".cm-content": { caretColor: cursor, padding: "8px 0" },
    ".cm-line": { padding: "0 12px 0 8px" },
    ".cm-cursor": { borderLeftColor: cursor, borderLeftWidth: "2px" },
    ".cm-selectionBackground": selected,
    ".cm-content ::selection": selected,
    ".cm-gutters": { backgroundColor: background, color: foregroundMuted, border: "none" },
    ".cm-lineNumbers .cm-gutterElement": { minWidth: "44px", padding: "0 8px 0 12px" },
    ".cm-activeLineGutter": { backgroundColor: "transparent", color: foreground },
    ".cm-panels": { backgroundColor: background, color: foreground, borderColor: border },
    ".cm-searchMatch": { backgroundColor: selection, outline: `1px solid ${foregroundMuted}` },
    ".cm-searchMatch-selected": { backgroundColor: "transparent", outline: `2px solid ${cursor}` },
    // Vim's block cursor shows its letter in the colour of the background.
    ".cm-fat-cursor": { backgroundColor: cursor, color: `${background} !important` },
    ":not(.cm-focused) .cm-fat-cursor": {
      backgroundColor: "transparent",
      color: "transparent !important",
      outline: `1px solid ${cursor}`,
    },
    ...Object.fromEntries(colors),
  };
  // Stronger than the rules that extensions bring, in whatever order they come.
  const rules = Object.entries(parts).map(([part, rule]) => [
    `&.cm-editor${part.startsWith(":") ? "" : " "}${part}`,
    rule,
  ]);
  return EditorView.theme(
    {
      "&": { height: "100%", color: foreground, backgroundColor: background, fontSize: `${codeFontSize}px` },
      "&.cm-focused": { outline: "none" },
      ...Object.fromEntries(rules),
    },
    { dark: theme.colorScheme === "dark" },
  );
}
