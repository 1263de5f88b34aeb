import { UnicodeGraphemesAddon } from "@xterm/addon-unicode-graphemes";
import { Terminal } from "@xterm/xterm";
import { drawTerminalState } from "@/protocol/draw-terminal-state";
import { limitTerminal } from "@/protocol/limit-terminal";
import type { TerminalState } from "@/protocol/terminal-records";
import { getShortcutOs } from "@/ui/keyboard/shortcut-os";
import { toFontStack } from "@/ui/theme/font-stack";
import { encodeTerminalPaste } from "../input/encode-terminal-paste";
import {
  DEFAULT_TERMINAL_INPUT_MODE_STATE,
  terminalInputModeStatesEqual,
  type TerminalInputModeState,
} from "../input/terminal-input-modes";
import type { TerminalFileTarget } from "../links/terminal-file-links";
import { TerminalOutputQueue } from "../renderer/terminal-output-queue";
import type { TerminalFindMember, TerminalFindResult } from "../renderer/terminal-renderer";
import type { TerminalTheme } from "../renderer/terminal-theme";
import type { TerminalResizeRequest } from "../size/resize-debouncer";
import { terminalSizesEqual, type TerminalSize } from "../size/terminal-size";
import { leaveAnswersToHost, recognizeFocusAnswers } from "./leave-answers-to-host";
import { followTextWithoutKeys } from "./follow-text-without-keys";
import { addTerminalLinks } from "./terminal-links";
import { createTerminalSearch } from "./terminal-search";
import { addTerminalStyles } from "./terminal-styles";
import { followTerminalTouches } from "./terminal-touches";

export interface TerminalScreenOptions {
  theme: TerminalTheme;
  scrollbackLines: number;
  fontFamily: string | undefined;
  fontSize: number;
}

export interface TerminalScreenEvents {
  /** What the person typed, pasted or did with the mouse. */
  input: (data: string) => void;
  /** True when the key is taken care of, and is nothing for the terminal. */
  key: (event: KeyboardEvent) => boolean;
  resize: (request: TerminalResizeRequest) => void;
  inputModes: (state: TerminalInputModeState) => void;
  selection: (hasSelection: boolean) => void;
  focus: () => void;
  /** More output has come than it can take in: it needs a new picture. */
  fellBehind: () => void;
  findResult: (result: TerminalFindResult) => void;
  openUrl: (url: string) => void;
  resolveFile: (text: string) => Promise<TerminalFileTarget | null>;
  openFile: (target: TerminalFileTarget, disposition: string) => void;
  /** A finger went sideways, which is nothing for the terminal. */
  swipe?: (direction: "left" | "right") => void;
}

const reset = "\x1bc";
/** Between these nothing is painted, so that a picture is never seen half drawn. */
const [holdPaint, paint] = ["\x1b[?2026h", "\x1b[?2026l"];

/**
 * In characters. More than this at once is too much to listen to: a screen reader gets the text when it has settled.
 */
const TOO_MUCH_TO_READ = 20_000;
const READER_PAUSE_MS = 500;
/** On the right, for the scroll bar. */
const SCROLLBAR_WIDTH = 12;
const SMALLEST: TerminalSize = { rows: 1, cols: 2 };

/** A terminal in a page: output goes in, and what the person does comes out. It knows neither the app nor the host. */
export class TerminalScreen {
  readonly find: TerminalFindMember;
  readonly #terminal: Terminal;
  readonly #box: HTMLElement;
  readonly #events: TerminalScreenEvents;
  readonly #observer: ResizeObserver;
  readonly #output: TerminalOutputQueue;
  #measured: TerminalSize | null = null;
  #inputModes = DEFAULT_TERMINAL_INPUT_MODE_STATE;
  #readerTimer: ReturnType<typeof setTimeout> | undefined;
  /** In characters, since the timer began. */
  #news = 0;

  /** `box` has to be in the page. It is the terminal's own. */
  constructor(box: HTMLElement, options: TerminalScreenOptions, events: TerminalScreenEvents) {
    addTerminalStyles(box.ownerDocument);
    box.classList.add("terminal-box");
    const terminal = new Terminal({
      ...toEmulatorOptions(options),
      allowProposedApi: true,
      logLevel: "off", // It would tell the console of every byte that is no text.
      screenReaderMode: true,
      // Double clicks take paths and addresses whole.
      wordSeparator: " ()[]{}',\"`|<>;",
    });
    this.#terminal = terminal;
    this.#box = box;
    this.#events = events;
    this.#output = new TerminalOutputQueue({
      write: (text, onTaken) => terminal.write(text, onTaken),
      onFellBehind: events.fellBehind,
    });
    terminal.loadAddon(new UnicodeGraphemesAddon());
    limitTerminal(terminal);
    leaveAnswersToHost(terminal);
    const isFocusAnswer = recognizeFocusAnswers(terminal);
    this.find = createTerminalSearch(terminal, events.findResult);
    terminal.open(box);
    addTerminalLinks(terminal, box, events);
    followTerminalTouches(terminal, { measureCell: () => this.#measureCell(), onSwipe: events.swipe });

    terminal.onData((data) => {
      if (!isFocusAnswer(data)) events.input(data);
    });
    terminal.onBinary(events.input);
    terminal.onWriteParsed(() => this.#reportInputModes());
    terminal.onSelectionChange(() => events.selection(terminal.hasSelection()));
    terminal.attachCustomKeyEventHandler((event) => this.#isForProgram(event));
    terminal.attachCustomWheelEventHandler(() => this.#isWheelUsed());
    terminal.textarea!.addEventListener("focus", events.focus);
    followTextWithoutKeys(terminal);
    swallowKeys(terminal.element!);
    // Before the emulator's own listener, which would let control characters through.
    box.addEventListener("paste", (event) => this.#pasteFrom(event), { capture: true });

    this.#observer = new ResizeObserver(() => this.#measureAgain());
    this.#observer.observe(box);
    this.#measureAgain();
    if (this.#measured) this.adoptSize(this.#measured);
  }

  setOptions(options: TerminalScreenOptions): void {
    const before = this.#measureCell();
    Object.assign(this.#terminal.options, toEmulatorOptions(options));
    const after = this.#measureCell();
    if (before?.width !== after?.width || before?.height !== after?.height) this.#measureAgain();
  }

  write(text: string): void {
    this.#output.add(text);
    this.#spareReader(text.length);
  }

  /** Draws everything anew, and keeps the place in older lines and the selection. */
  restore(text: string): void {
    const terminal = this.#terminal;
    const { viewportY, baseY } = terminal.buffer.active;
    const selected = terminal.getSelectionPosition();
    const selectedText = terminal.getSelection();
    this.#output.drawAnew(`${reset}${holdPaint}${text}${paint}`, () => {
      if (viewportY < baseY) terminal.scrollToLine(viewportY);
      if (!selected) return;
      const { start, end } = selected;
      terminal.select(start.x, start.y, (end.y - start.y) * terminal.cols + end.x - start.x);
      if (terminal.getSelection() !== selectedText) terminal.clearSelection();
    });
    this.#spareReader(text.length);
  }

  show(state: TerminalState | null): void {
    if (!state) return this.clear();
    this.adoptSize(state);
    this.restore(drawTerminalState(state));
  }

  clear(): void {
    this.#output.drawAnew(`${reset}${paint}`);
  }

  /** The size that the host's terminal has, whether there is room for it or not. */
  adoptSize({ rows, cols }: TerminalSize): void {
    this.#terminal.resize(Math.max(cols, SMALLEST.cols), Math.max(rows, SMALLEST.rows));
    this.#box.toggleAttribute("data-foreign-size", !terminalSizesEqual({ rows, cols }, this.#measured));
  }

  reportSize(claim: Omit<TerminalResizeRequest, "rows" | "cols">): void {
    this.#measured = this.#measure() ?? this.#measured;
    if (this.#measured) this.#events.resize({ ...this.#measured, ...claim });
  }

  followOutput(): void {
    this.#terminal.scrollToBottom();
  }

  paste(text: string): void {
    if (!text) return;
    const { bracketedPasteMode: bracketedPaste } = this.#terminal.modes;
    this.#terminal.scrollToBottom();
    this.#events.input(encodeTerminalPaste({ text, bracketedPaste }));
  }

  /** Gives what was selected, which is then no longer so. */
  takeSelection(): string {
    const text = this.#terminal.getSelection();
    this.#terminal.clearSelection();
    return text;
  }

  focus(): void {
    this.#terminal.focus();
  }

  blur(): void {
    const { element, textarea } = this.#terminal;
    if (this.#box.ownerDocument.activeElement === textarea) element!.focus({ preventScroll: true });
  }

  dispose(): void {
    clearTimeout(this.#readerTimer);
    this.#output.clear();
    this.#observer.disconnect();
    this.#terminal.dispose();
    this.#box.replaceChildren();
  }

  #spareReader(length: number): void {
    this.#news += length;
    if (this.#news > TOO_MUCH_TO_READ) this.#terminal.options.screenReaderMode = false;
    this.#readerTimer ??= setTimeout(() => {
      const hasSettled = this.#news <= TOO_MUCH_TO_READ;
      this.#news = 0;
      this.#readerTimer = undefined;
      if (hasSettled) this.#terminal.options.screenReaderMode = true;
      else this.#spareReader(0);
    }, READER_PAUSE_MS);
  }

  #reportInputModes(): void {
    const { bracketedPasteMode, applicationCursorKeysMode } = this.#terminal.modes;
    const state = { bracketedPaste: bracketedPasteMode, applicationCursorKeys: applicationCursorKeysMode };
    if (terminalInputModeStatesEqual(state, this.#inputModes)) return;
    this.#inputModes = state;
    this.#events.inputModes(state);
  }

  /** Copying has the keys that terminals have for it. With nothing selected Ctrl+C is the program's, and on a Mac always. */
  #isForProgram(event: KeyboardEvent): boolean {
    if (event.type !== "keydown") return true;
    if (this.#events.key(event)) {
      event.preventDefault();
      return false;
    }
    const isCtrl = event.ctrlKey && !event.altKey && !event.metaKey && getShortcutOs() !== "mac";
    const isCopy = isCtrl && event.code === "KeyC";
    if (!isCopy || !this.#terminal.hasSelection()) {
      // While the emulator works for screen readers, it would leave these to the page as well.
      if (/^(Tab|F\d+)$/.test(event.key)) event.preventDefault();
      return true;
    }
    if (event.shiftKey) {
      // By itself the browser would do something else.
      event.preventDefault();
      this.#box.ownerDocument.execCommand("copy");
    }
    // The browser copies after this.
    setTimeout(() => this.#terminal.clearSelection());
    return false;
  }

  /**
   * Where there are no older lines to scroll to, the emulator makes arrow keys of the wheel, which only full-screen
   * programs want.
   */
  #isWheelUsed(): boolean {
    const { buffer, modes, options } = this.#terminal;
    return options.scrollback !== 0 || buffer.active.type === "alternate" || modes.mouseTrackingMode !== "none";
  }

  #pasteFrom(event: ClipboardEvent): void {
    event.preventDefault();
    event.stopPropagation();
    this.paste(event.clipboardData?.getData("text/plain") ?? "");
  }

  #measureAgain(): void {
    const measured = this.#measure();
    if (!measured || terminalSizesEqual(measured, this.#measured)) return;
    this.#measured = measured;
    this.#events.resize({ ...measured, shouldClaim: true });
  }

  /** How many cells there is room for. Null out of sight. */
  #measure(): TerminalSize | null {
    const cell = this.#measureCell();
    const { clientWidth, clientHeight, ownerDocument } = this.#box;
    if (!cell || clientWidth === 0 || clientHeight === 0) return null;
    const { paddingLeft, paddingTop } = ownerDocument.defaultView!.getComputedStyle(this.#box);
    const width = clientWidth - parseFloat(paddingLeft) - SCROLLBAR_WIDTH;
    return {
      rows: Math.max(SMALLEST.rows, Math.floor((clientHeight - parseFloat(paddingTop)) / cell.height)),
      cols: Math.max(SMALLEST.cols, Math.floor(width / cell.width)),
    };
  }

  #measureCell(): { width: number; height: number } | null {
    const screen = this.#terminal.element?.querySelector<HTMLElement>(".xterm-screen");
    const width = parseFloat(screen?.style.width ?? "") / this.#terminal.cols;
    const height = parseFloat(screen?.style.height ?? "") / this.#terminal.rows;
    return width > 0 && height > 0 ? { width, height } : null;
  }
}

/**
 * Whoever is typing when the terminal lets go types on for a while. Elsewhere in the page these keys would press buttons,
 * and a Tab could lead back, so the element takes the focus and does nothing with them. Shift+Tab leads away.
 */
function swallowKeys(element: HTMLElement): void {
  element.tabIndex = -1;
  element.addEventListener("keydown", (event) => {
    const isWayOut = event.key === "Tab" && event.shiftKey;
    if (event.target === element && !isWayOut) event.preventDefault();
  });
}

const isLight = ({ background = "" }: TerminalTheme) => /^#[89a-f]/i.test(background);

function toEmulatorOptions({ theme, scrollbackLines, fontFamily, fontSize }: TerminalScreenOptions) {
  return {
    theme,
    // A light theme's colours are dark, and programs that write black on them count on bright ones.
    minimumContrastRatio: isLight(theme) ? 4.5 : 1,
    fontSize,
    scrollback: scrollbackLines,
    fontFamily: toFontStack(fontFamily ?? "ui-monospace", "monospace"),
  };
}
