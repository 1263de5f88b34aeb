/*
 * Keeps a headless terminal emulator for one terminal view and publishes its visible part, with
 * the selection, to a store that the grid draws from. Output goes through `write`, is decoded,
 * read for input modes and queued in the drain, which feeds the emulator; the screen model then
 * yields the state that is published. Keyboard input goes the other way, through `type` and
 * `paste` to `onInput`. `start` builds the emulation and its result tears it down; without one,
 * most calls have nothing to act on. Layout and metrics lead to a size that is reported outwards,
 * while the emulator is resized by `adoptSize`.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import type { TerminalState } from "@/protocol/terminal-records";
import { encodeTerminalPaste } from "../input/encode-terminal-paste";
import { TerminalInputModeTracker } from "../input/input-mode-tracker";
import { terminalInputModeStatesEqual } from "../input/terminal-input-modes";
import type { TerminalRendererProps } from "../renderer/terminal-renderer";
import { TerminalTextDecoder } from "../renderer/terminal-text-decoder";
import type { TerminalResizeRequest } from "../size/resize-debouncer";
import { terminalSizesEqual, type TerminalSize } from "../size/terminal-size";
import {
  copyTerminalSelection,
  createTerminalSelectionModel,
  hitTestTerminalSelectionCell,
  resolveTerminalWordSelection,
  type TerminalCellMetrics,
  type TerminalSelectionRange,
} from "../touch/terminal-selection";
import { resolveMeasuredNativeTerminalSize } from "./cell-metrics";
import { createNativeHeadlessTerminal, type NativeHeadlessTerminal } from "./headless-terminal";
import { createNativeTerminalOutputDrain } from "./output-drain";
import { createNativeTerminalScreenModel } from "./screen-model";
import { screenStateFromViewport, viewportStateFromSnapshot, type TerminalScreenState } from "./screen-state";

type Props = Omit<TerminalRendererProps, "ref">;
interface Point {
  x: number;
  y: number;
}

/** What takes the phone's keyboard. */
export interface TerminalInputHandle {
  focus: () => void;
  blur: () => void;
  showKeyboard: () => void;
}

/**
 * Handed in from outside. `cancel` takes the number that `request` gave.
 */
interface Frames {
  request: (run: () => void) => number;
  cancel: (frame: number) => void;
}

/**
 * Made and dropped together: the drain writes into the terminal, and the screen model reads from
 * it.
 */
interface Emulation {
  terminal: NativeHeadlessTerminal;
  screen: ReturnType<typeof createNativeTerminalScreenModel>;
  drain: ReturnType<typeof createNativeTerminalOutputDrain>;
}

export interface GridTerminalState {
  /** What the grid shows. */
  screen: TerminalScreenState | null;
  /**
   * Null when nothing is selected.
   */
  selection: TerminalSelectionRange | null;
}

/** Runs an emulator in the app, and says what the grid of cells shows of it. */
export class GridTerminal {
  readonly store: StoreApi<GridTerminalState>;
  readonly #frames: Frames;
  readonly #decoder = new TerminalTextDecoder();
  readonly #modes = new TerminalInputModeTracker();
  readonly #selection = createTerminalSelectionModel();
  /**
   * The modes last told to the owner. It begins as the tracker's initial state, so that nothing is
   * reported until something differs.
   */
  #reportedModes = this.#modes.getState();
  #props: Props;
  #input: TerminalInputHandle | null = null;
  #emulation: Emulation | null = null;
  /**
   * The emulator's size. It may differ from `#reportedSize`, which is the one last asked for
   * through `onResize`.
   */
  #size: TerminalSize;
  #scrollbackLines = 0;
  #layout: { width: number; height: number } | null = null;
  #metrics: TerminalCellMetrics | null = null;
  #reportedSize: TerminalSize | null = null;

  constructor(props: Props, frames: Frames) {
    this.#props = props;
    this.#frames = frames;
    const { initialSnapshot } = props;
    // One row of two columns serves until a snapshot, a measurement or `adoptSize` brings a better
    // size.
    this.#size = initialSnapshot ?? { rows: 1, cols: 2 };
    const screen = initialSnapshot ? screenStateFromViewport(viewportStateFromSnapshot(initialSnapshot)) : null;
    // With a snapshot there is a picture to draw even before `start`.
    this.store = createStore<GridTerminalState>(() => ({ screen, selection: null }));
  }

  get input(): TerminalInputHandle | null {
    return this.#input;
  }

  /** For `ref`. */
  readonly setInput = (input: TerminalInputHandle | null): void => {
    this.#input = input;
  };

  /** The props of the latest drawing. */
  update(props: Props): void {
    // Callbacks are looked up in `#props` at each call, so replacing it is enough for the newest
    // ones to be used.
    this.#props = props;
  }

  /** Begins with the picture of the props. Gives back what ends it. */
  start({ streamKey, scrollbackLines }: Pick<Props, "streamKey" | "scrollbackLines">): () => void {
    this.#scrollbackLines = scrollbackLines;
    // Forgotten so that the next measurement is reported again, even when the size is the same as
    // before.
    this.#reportedSize = null;
    this.#begin(this.#props.initialSnapshot ?? null);
    this.#props.onRendererReadyChange?.({ streamKey, isReady: true });
    // Holds on to `streamKey`, so that the end is reported for the stream that was begun, whatever
    // the props say by then. Readiness is withdrawn before the emulator goes.
    return () => {
      this.#props.onRendererReadyChange?.({ streamKey, isReady: false });
      this.#end();
    };
  }

  setLayout(layout: { width: number; height: number }): void {
    this.#layout = layout;
    this.measureAgain();
  }

  setMetrics(metrics: TerminalCellMetrics): void {
    this.#metrics = metrics;
    this.measureAgain();
  }

  /**
   * Runs after a change of layout or metrics, which may come in either order; until both are
   * there, nothing is measured. It paints because the number of visible rows has changed, although
   * the emulator keeps its size until `adoptSize`.
   */
  measureAgain(): void {
    const size = this.#measure();
    if (!size || terminalSizesEqual(size, this.#reportedSize)) return;
    this.reportSize({ shouldClaim: true });
    this.#paint();
  }

  /**
   * Reports even a size that was reported before; `measureAgain` is where repeats are held back.
   */
  reportSize(claim: Omit<TerminalResizeRequest, "rows" | "cols">): void {
    const size = this.#measure();
    if (!size) return;
    this.#reportedSize = size;
    this.#props.onResize?.({ ...size, ...claim });
  }

  /**
   * Repaints after the resize, since the rows on show may have been laid out anew.
   */
  adoptSize(size: TerminalSize): void {
    if (terminalSizesEqual(size, this.#size)) return;
    this.#size = { rows: size.rows, cols: size.cols };
    this.#emulation?.terminal.resize(this.#size);
    this.#paint();
  }

  /**
   * The modes are read before the text is queued, so that input typed meanwhile is encoded for the
   * newest modes without waiting for the drain.
   */
  write(bytes: Uint8Array): void {
    const text = this.#decoder.decodeNext(bytes);
    if (!text) return;
    if (this.#modes.feed(text).changed) this.#reportModes();
    this.#emulation?.drain.enqueueText(text);
  }

  restore(bytes: Uint8Array): void {
    const text = this.#decoder.decodeWhole(bytes);
    this.#resetModes();
    this.#emulation?.drain.restoreText(text);
  }

  /**
   * Without a state or an emulation it begins afresh. Otherwise the emulator is kept: modes and
   * selection are dropped first, and the size is adopted before the snapshot is restored, so that
   * its rows meet a terminal of their own size.
   */
  show(state: TerminalState | null): void {
    this.#decoder.end();
    if (!state || !this.#emulation) return this.#begin(state);
    this.#resetModes();
    this.#select(this.#selection.clear().range);
    this.adoptSize(state);
    this.#emulation.drain.restoreSnapshot(state);
  }

  clear(): void {
    this.#begin(null);
  }

  /**
   * Goes back to the newest rows first, then encodes the text according to the current input
   * modes.
   */
  paste(text: string): void {
    if (!text) return;
    this.returnToBottom();
    this.#props.onInput?.(encodeTerminalPaste({ text, ...this.#modes.getState() }));
  }

  /** What the phone's keyboard gave. */
  type(text: string): void {
    // More than a letter was pasted by the keyboard, or put together by it.
    if (/[\r\n]/.test(text)) return this.paste(text);
    this.returnToBottom();
    this.#props.onInput?.(text);
  }

  /**
   * The selection stays when nothing was copied; the text, possibly empty, is given back either
   * way.
   */
  async copySelection(clipboard: { writeText: (text: string) => Promise<void> }): Promise<string> {
    const terminal = this.#emulation?.terminal;
    if (!terminal) return "";
    const text = await copyTerminalSelection({ terminal, selection: this.#selection.getSnapshot().range, clipboard });
    if (text) this.clearSelection();
    return text;
  }

  /** Positive: towards older rows. */
  scroll(rows: number): void {
    const { screen } = this.#emulation ?? {};
    const visibleRows = this.#visibleRows();
    if (!screen || rows === 0) return;
    // The screen model takes positive counts in both directions: -3 becomes `scrollDown` by 3.
    this.#publish(rows > 0 ? screen.scrollUp({ rows, visibleRows }) : screen.scrollDown({ rows: -rows, visibleRows }));
  }

  returnToBottom(): void {
    const screen = this.#emulation?.screen;
    // Already at the bottom nothing is published, so ordinary typing causes no extra drawing here.
    if (screen && this.store.getState().screen?.scroll.mode === "scrolled")
      this.#publish(screen.returnToBottom({ visibleRows: this.#visibleRows() }));
  }

  /** The word at this point, or else its cell. */
  beginSelection(point: Point): boolean {
    const terminal = this.#emulation?.terminal;
    const coordinate = this.#findCell(point);
    if (!terminal || !coordinate) return false;
    // The selection begins at the word's start and is at once extended to its end, so that a later
    // `updateSelection` moves the end while the start stays. Where no word is found, both are the
    // touched cell.
    const bounds = terminal.getBufferBounds();
    const word = resolveTerminalWordSelection({ terminal, coordinate });
    this.#selection.begin({ coordinate: word?.start ?? coordinate, bounds });
    this.#select(this.#selection.update({ coordinate: word?.end ?? coordinate, bounds }).range);
    return true;
  }

  updateSelection(point: Point): void {
    const terminal = this.#emulation?.terminal;
    const coordinate = this.#findCell(point);
    if (terminal && coordinate)
      this.#select(this.#selection.update({ coordinate, bounds: terminal.getBufferBounds() }).range);
  }

  clearSelection(): void {
    this.#select(this.#selection.clear().range);
  }

  /**
   * Zero until the metrics are known, so check before dividing by it.
   */
  get cellHeight(): number {
    return this.#metrics?.cellHeight ?? 0;
  }

  /**
   * Replaces whatever emulation there was. The old one is ended first, and the decoder too, so
   * that neither queued output nor a half-read character leaks into the new one.
   */
  #begin(snapshot: TerminalState | null): void {
    this.#end();
    this.clearSelection();
    this.#decoder.end();
    // A snapshot's own size comes first, as its rows were made for it; then what fits the layout;
    // then the size so far.
    this.#size = snapshot ?? this.#measure() ?? this.#size;
    const { rows, cols } = this.#size;
    const terminal = createNativeHeadlessTerminal({ rows, cols, scrollbackLines: this.#scrollbackLines });
    const screen = createNativeTerminalScreenModel({ terminal });
    let latest: TerminalScreenState | null = null;
    const drain = createNativeTerminalOutputDrain({
      write: terminal.write,
      onFellBehind: () => this.#props.onFellBehind?.(),
      // Reading and showing are two steps: the state is synced and kept in `latest` here, and the
      // grid sees it in `onPaint`. The selection is synced along with it, because new output can
      // change the buffer's bounds.
      getViewportState: () => {
        latest = screen.sync({ visibleRows: this.#visibleRows() });
        this.#select(this.#selection.sync({ bounds: terminal.getBufferBounds() }).range);
        return latest.viewport;
      },
      onPaint: () => latest && this.#publish(latest),
      scheduleFrame: this.#frames.request,
      cancelFrame: this.#frames.cancel,
    });
    this.#emulation = { terminal, screen, drain };
    // The snapshot is seen at once, before the emulator has taken it in.
    if (snapshot) this.#publish(screenStateFromViewport(viewportStateFromSnapshot(snapshot)));
    else this.#paint();
    this.#resetModes();
    if (snapshot) drain.restoreSnapshot(snapshot);
  }

  /**
   * The drain goes first, as it writes into the terminal. Calling this without an emulation does
   * nothing.
   */
  #end(): void {
    this.#emulation?.drain.dispose();
    this.#emulation?.terminal.dispose();
    this.#emulation = null;
  }

  #paint(): void {
    const screen = this.#emulation?.screen;
    if (screen) this.#publish(screen.sync({ visibleRows: this.#visibleRows() }));
  }

  #publish(screen: TerminalScreenState): void {
    this.store.setState({ screen });
  }

  /**
   * Compares by identity, so an unchanged range must be the same object to count as unchanged. The
   * owner hears only of the step between no selection and some selection, not of each move of its
   * end.
   */
  #select(selection: TerminalSelectionRange | null): void {
    const { selection: before } = this.store.getState();
    if (before === selection) return;
    this.store.setState({ selection });
    if ((before === null) !== (selection === null)) this.#props.onSelectionChange?.(selection !== null);
  }

  #measure(): TerminalSize | null {
    return resolveMeasuredNativeTerminalSize({ layout: this.#layout, metrics: this.#metrics });
  }

  /**
   * What fits the layout, which can be fewer rows than the emulator has: with room for 20 and an
   * emulator of 40, 20 are asked for. Before measuring, the emulator's own count is used.
   */
  #visibleRows(): number {
    return this.#measure()?.rows ?? this.#size.rows;
  }

  /**
   * Tests against the published viewport, which is the one the person sees and touches. Null
   * before there is a picture or metrics.
   */
  #findCell(point: Point) {
    const viewport = this.store.getState().screen?.viewport;
    if (!viewport || !this.#metrics) return null;
    return hitTestTerminalSelectionCell({ point, metrics: this.#metrics, viewport });
  }

  #resetModes(): void {
    this.#modes.reset();
    this.#reportModes();
  }

  /**
   * Keeps repeats from the owner: a reset of modes that were never changed is not reported.
   */
  #reportModes(): void {
    const state = this.#modes.getState();
    if (terminalInputModeStatesEqual(state, this.#reportedModes)) return;
    this.#reportedModes = state;
    this.#props.onInputModeChange?.(state);
  }
}
