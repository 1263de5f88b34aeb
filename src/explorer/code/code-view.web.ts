import {
  defaultKeymap,
  history,
  historyField,
  historyKeymap,
  indentLess,
  insertNewlineKeepIndent,
  selectAll,
  indentMore,
  temporarilySetTabFocusMode,
} from "@codemirror/commands";
import { defineLanguageFacet, indentUnit, Language } from "@codemirror/language";
import { search } from "@codemirror/search";
import { Compartment, EditorState, type Extension, type Text } from "@codemirror/state";
import {
  drawSelection,
  dropCursor,
  EditorView,
  highlightActiveLineGutter,
  highlightSpecialChars,
  keymap,
  lineNumbers,
  rectangularSelection,
  type Command,
} from "@codemirror/view";
import { getLanguageForFile } from "@/base/code/grammars";
import { Listeners } from "@/base/listeners";
import type { FileText } from "./file-text";
import { getCodeTheme, codeClasses } from "./code-theme";
import type { FileViewTheme } from "./file-view-theme";
import { followed, followText, typedParts } from "./follow-text";
import { mixedLineEnds } from "./mixed-line-ends";

export interface CursorPlace {
  /** Both count from 1. */
  line: number;
  column: number;
}

/** What makes a view of code an editor. */
export interface CodeEditing {
  onEdit: (lines: Text) => void;
  onCursorChange: (cursor: CursorPlace) => void;
  onSave: () => void;
}

interface CodeViewOptions {
  parent: HTMLElement;
  text: FileText;
  /** Names the view, and chooses the language. */
  fileName: string;
  theme: FileViewTheme;
  hasColors: boolean;
  /** Without it the text can only be read. */
  editing?: CodeEditing;
  /** Goes on where another view of the same text has left off. */
  memory?: CodeViewMemory | undefined;
}

/** Cursor, undo steps and scroll position. */
export interface CodeViewMemory {
  state: EditorState;
  scroll: ReturnType<EditorView["scrollSnapshot"]>;
}

/** A file's text in CodeMirror. */
export class CodeView {
  /** Called when the text or the selection is another. */
  readonly changed = new Listeners();
  readonly #view: EditorView;
  readonly #theme = new Compartment();
  readonly #language = new Compartment();
  readonly #lineEnds = new Compartment();
  readonly #keys = new Compartment();
  readonly #room = new Compartment();
  readonly #label = new Compartment();
  #text: FileText;
  readonly #hasColors: boolean;
  #fileName = "";

  constructor({ parent, text, fileName, theme, hasColors, editing, memory }: CodeViewOptions) {
    this.#text = text;
    const extensions = [
      this.#keys.of([]),
      this.#lineEnds.of(text.hasMixedLineEnds ? mixedLineEnds : []),
      this.#theme.of(getCodeTheme(theme)),
      this.#language.of([]),
      this.#room.of([]),
      codeClasses,
      lineNumbers(),
      highlightSpecialChars(),
      EditorView.lineWrapping,
      this.#label.of([]),
      // The find bar stands outside; matches are marked only while there is a panel.
      search({ createPanel: () => ({ dom: Object.assign(document.createElement("div"), { hidden: true }) }) }),
      EditorView.updateListener.of(({ docChanged, selectionSet }) => {
        if (docChanged || selectionSet) this.changed.call();
      }),
      editing ? editingExtensions(text.lines, editing) : readingExtensions,
      memory && editing
        ? [historyField, typedParts].map((field) => field.init(() => memory.state.field<never>(field)))
        : typedParts,
    ];
    const doc = memory ? memory.state.doc : text.lines;
    const selection = memory?.state.selection;
    const state = EditorState.create({ doc, extensions, ...(selection && { selection }) });
    this.#view = new EditorView({ parent, state, ...(memory && { scrollTo: memory.scroll }) });
    this.follow(text);
    if (editing) editing.onCursorChange(findCursor(this.#view.state));
    this.#hasColors = hasColors;
    this.setFileName(fileName);
  }

  get view(): EditorView {
    return this.#view;
  }

  remember(): CodeViewMemory {
    return { state: this.#view.state, scroll: this.#view.scrollSnapshot() };
  }

  /** Shows another text by changing what differs, which is no edit. */
  follow(text: FileText): void {
    const isParted = text.hasMixedLineEnds !== this.#text.hasMixedLineEnds;
    this.#text = text;
    const { doc } = this.#view.state;
    if (isParted)
      this.#view.dispatch({ effects: this.#lineEnds.reconfigure(text.hasMixedLineEnds ? mixedLineEnds : []) });
    if (text.lines === doc || text.lines.eq(doc)) return;
    for (const step of followText(this.#view.state, text.lines)) this.#view.dispatch(step);
  }

  setFileName(fileName: string): void {
    if (fileName === this.#fileName) return;
    this.#fileName = fileName;
    const label = EditorView.contentAttributes.of({ "aria-label": fileName });
    this.#view.dispatch({ effects: this.#label.reconfigure(label) });
    if (this.#hasColors) void this.#colour(fileName);
  }

  setTheme(theme: FileViewTheme): void {
    this.#view.dispatch({ effects: this.#theme.reconfigure(getCodeTheme(theme)) });
  }

  /** Goes before all other keys. */
  setKeys(keys: Extension): void {
    this.#view.dispatch({ effects: this.#keys.reconfigure(keys) });
  }

  /** For what lies over the view's top: the first lines begin below it, and nothing is gone to behind it. */
  leaveRoom(height: number): void {
    const { scrollDOM, contentDOM } = this.#view;
    const { scrollTop } = scrollDOM;
    const before = contentDOM.offsetHeight;
    const room = [
      EditorView.contentAttributes.of({ style: `padding-top: ${height}px` }),
      EditorView.scrollMargins.of(() => ({ top: height })),
    ];
    this.#view.dispatch({ effects: this.#room.reconfigure(height > 0 ? room : []) });
    // Keeps the lines in place for a reader further below.
    if (scrollTop > 0) scrollDOM.scrollTop = scrollTop + contentDOM.offsetHeight - before;
  }

  /** Puts the cursor there, in the middle of the view. Lines count from 1. */
  reveal(line: number): void {
    const { doc } = this.#view.state;
    const { from } = doc.line(Math.min(line, doc.lines));
    this.#view.dispatch({
      selection: { anchor: from },
      effects: EditorView.scrollIntoView(from, { y: "center" }),
    });
  }

  focus(): void {
    this.#view.focus();
  }

  destroy(): void {
    this.#view.destroy();
  }

  async #colour(fileName: string): Promise<void> {
    const language = getLanguageForFile(fileName);
    await language?.load();
    if (fileName !== this.#fileName) return;
    const colours = language?.parser ? new Language(languageData, language.parser).extension : [];
    this.#view.dispatch({ effects: this.#language.reconfigure(colours) });
  }
}

const languageData = defineLanguageFacet();

const readingExtensions: Extension = [
  EditorState.readOnly.of(true),
  EditorView.editable.of(false),
  EditorView.contentAttributes.of({ tabindex: "0", "aria-readonly": "true" }),
  // Selects all of the text, also what is not drawn.
  keymap.of([{ key: "Mod-a", run: selectAll }]),
];

/** What a press on Tab adds: as much as the first indented line has. */
function findIndentUnit(text: Text): string {
  const lines = text.iterLines(1, Math.min(text.lines, 1000) + 1);
  for (const line of lines) {
    const [, indent] = /^(\t| {2,8})\S/.exec(line) ?? [];
    if (indent) return indent;
  }
  return "  ";
}

function findCursor({ selection, doc }: EditorState): CursorPlace {
  const { head } = selection.main;
  const { number, from } = doc.lineAt(head);
  return { line: number, column: head - from + 1 };
}

const insertIndent: Command = (view) => {
  const { state } = view;
  if (state.selection.ranges.some(({ empty }) => !empty)) return indentMore(view);
  view.dispatch(
    state.update(state.replaceSelection(state.facet(indentUnit)), { scrollIntoView: true, userEvent: "input" }),
  );
  return true;
};

function editingExtensions(text: Text, { onEdit, onCursorChange, onSave }: CodeEditing): Extension {
  const save = () => {
    onSave();
    return true;
  };
  return [
    history(),
    drawSelection(),
    dropCursor(),
    rectangularSelection(),
    highlightActiveLineGutter(),
    EditorState.allowMultipleSelections.of(true),
    indentUnit.of(findIndentUnit(text)),
    keymap.of([
      { key: "Mod-s", run: save, preventDefault: true },
      { key: "Enter", run: insertNewlineKeepIndent },
      // Escape first, and Tab leaves the editor.
      { key: "Escape", run: (view) => temporarilySetTabFocusMode(view) && false },
      { key: "Tab", run: insertIndent, shift: indentLess },
      ...historyKeymap,
      ...defaultKeymap,
    ]),
    EditorView.updateListener.of(({ docChanged, selectionSet, state, transactions }) => {
      if (docChanged && !transactions.every((transaction) => transaction.annotation(followed))) onEdit(state.doc);
      if (docChanged || selectionSet) onCursorChange(findCursor(state));
    }),
  ];
}
