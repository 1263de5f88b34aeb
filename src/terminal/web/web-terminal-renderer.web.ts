/*
 * Passes the pane's calls on to a `TerminalScreen` and the screen's events back to the props. The
 * screen's module is imported when `open` is given a box. Before it is there, and after the
 * function returned by `open` has run, calls for output, size or paste do nothing; only a wish for
 * focus is remembered. `onRendererReadyChange` tells the pane when the screen comes and goes. All
 * bytes go through one decoder, which outlives the screens and is ended when a stream is over.
 */
import type { TerminalState } from "@/protocol/terminal-records";
import { findShortcutPlatform, isFindShortcut } from "@/ui/pane-find/find-shortcut";
import { EMPTY_TERMINAL_KEY_MODIFIERS } from "../input/terminal-keys";
import { joinPendingModifiers } from "../input/modifier-latch";
import type { TerminalRendererHandle, TerminalRendererProps } from "../renderer/terminal-renderer";
import { TerminalTextDecoder } from "../renderer/terminal-text-decoder";
import type { TerminalSize } from "../size/terminal-size";
import type { TerminalScreen, TerminalScreenEvents, TerminalScreenOptions } from "./terminal-screen";

type Props = Omit<TerminalRendererProps, "ref">;

/** Stands between the terminal's pane and the screen in the page, which it loads when there is a place for it. */
export class WebTerminalRenderer implements TerminalRendererHandle {
  readonly find: TerminalRendererHandle["find"] = {
    setWidgetSize: (size) => this.#screen?.find.setWidgetSize(size),
    search: (query, direction) => this.#screen?.find.search(query, direction),
    clear: () => this.#screen?.find.clear(),
  };
  readonly #decoder = new TerminalTextDecoder();
  readonly #openUrl: (url: string) => void;
  #props: Props;
  #screen: TerminalScreen | null = null;
  #hasFocusRequest = false;

  constructor(props: Props, openUrl: (url: string) => void) {
    this.#props = props;
    this.#openUrl = openUrl;
  }

  /** The props of the latest drawing. */
  update(props: Props): void {
    const before = this.#props;
    // Replaced before anything else, because new options can change the cell size, and the resize
    // event that follows at once should reach the new handlers.
    this.#props = props;
    const { focusRequestToken = 0, resizeRequestToken = 0 } = props;
    const isNewLook =
      before.xtermTheme !== props.xtermTheme ||
      before.scrollbackLines !== props.scrollbackLines ||
      before.fontFamily !== props.fontFamily ||
      before.fontSize !== props.fontSize;
    // Without a screen nothing is lost: `open` reads the look from the latest props when it makes
    // one.
    if (isNewLook) this.#screen?.setOptions(toScreenOptions(props));
    // A token asks once: going from 1 to 2 focuses, drawing again with 2 does not, and 0 or none
    // is no request.
    if (focusRequestToken > 0 && focusRequestToken !== before.focusRequestToken) this.#focusWhenThere();
    if (resizeRequestToken > 0 && resizeRequestToken !== before.resizeRequestToken)
      this.#screen?.reportSize({ shouldClaim: false });
  }

  /** Gives back what takes the screen away. `onFailed` hears when the emulator could not be loaded. */
  open(box: HTMLElement, streamKey: string, onFailed: () => void): () => void {
    let isOver = false;
    const report = (isReady: boolean) => {
      if (!isOver) this.#props.onRendererReadyChange?.({ streamKey, isReady });
    };
    void import("./terminal-screen").then(
      (module) => {
        // The import cannot be called off, so a box given up in the meantime is noticed here and
        // gets no screen.
        if (isOver) return;
        // The constructor can already send a resize event, so the pane may hear of a size before
        // it hears that the screen is ready.
        this.#screen = new module.TerminalScreen(box, toScreenOptions(this.#props), this.#listen());
        if (this.#hasFocusRequest) this.#focusWhenThere();
        report(true);
      },
      (error: unknown) => {
        console.error("[Terminal] The emulator could not be loaded", error);
        if (!isOver) onFailed();
      },
    );
    return () => {
      // Has to come before `isOver` is set, after which `report` is silent.
      report(false);
      isOver = true;
      this.#screen?.dispose();
      this.#screen = null;
      this.#decoder.end();
    };
  }

  writeOutput(bytes: Uint8Array): void {
    // With no screen the argument is not evaluated either, so the decoder does not see these
    // bytes.
    this.#screen?.write(this.#decoder.decodeNext(bytes));
  }

  restoreOutput(bytes: Uint8Array): void {
    this.#screen?.restore(this.#decoder.decodeWhole(bytes));
  }

  renderSnapshot(state: TerminalState | null): void {
    // A snapshot replaces the picture without passing through the decoder, so the text decoded so
    // far has to be closed off here.
    this.#decoder.end();
    this.#screen?.show(state);
  }

  adoptSize(size: TerminalSize): void {
    this.#screen?.adoptSize(size);
  }

  followOutput(): void {
    this.#screen?.followOutput();
  }

  paste(text: string): void {
    this.#screen?.paste(text);
  }

  async copySelection(clipboard: { writeText: (text: string) => Promise<void> }): Promise<string> {
    // Taking the selection also clears it. With nothing selected the clipboard keeps what it has,
    // and the result is empty.
    const text = this.#screen?.takeSelection() ?? "";
    if (text) await clipboard.writeText(text);
    return text;
  }

  clear(): void {
    this.#decoder.end();
    this.#screen?.clear();
  }

  claimSize(): void {
    // This reports the size even if it has not changed, whereas the screen's own observer speaks
    // up only when it has.
    this.#screen?.reportSize({ shouldClaim: true, forceClaim: true });
  }

  showKeyboard(): void {
    this.#focusWhenThere();
  }

  blur(): void {
    this.#hasFocusRequest = false;
    this.#screen?.blur();
  }

  #focusWhenThere(): void {
    // Remembers the wish only while there is no screen; `open` then fulfils it, unless `blur` has
    // withdrawn it.
    this.#hasFocusRequest = !this.#screen;
    this.#screen?.focus();
  }

  #listen(): TerminalScreenEvents {
    // Each handler is looked up when its event happens, so new props take effect without a new
    // screen. Only `openUrl` is fixed from the start.
    return {
      fellBehind: () => this.#props.onFellBehind?.(),
      input: (data) => this.#props.onInput?.(data),
      key: (event) => this.#takeKey(event),
      resize: (request) => this.#props.onResize?.(request),
      inputModes: (state) => this.#props.onInputModeChange?.(state),
      selection: (hasSelection) => this.#props.onSelectionChange?.(hasSelection),
      focus: () => this.#props.onFocus?.(),
      findResult: (result) => this.#props.onFindResult?.(result),
      openUrl: this.#openUrl,
      resolveFile: async (text) => (await this.#props.onResolveLocalFileLink?.({ text })) ?? null,
      openFile: (target, disposition) => this.#props.onOpenLocalFileLink?.(target, disposition),
    };
  }

  /** Find is the app's, and so is a key that goes together with one held on the virtual keyboard. */
  #takeKey(event: KeyboardEvent): boolean {
    if (isFindShortcut(event, findShortcutPlatform())) {
      this.#props.onFindRequest?.();
      return true;
    }
    const { pendingModifiers: held = EMPTY_TERMINAL_KEY_MODIFIERS, onTerminalKey } = this.#props;
    const key = joinPendingModifiers(event, held);
    // False leaves the key to the terminal, and the held modifiers stay pending.
    if (!key || !onTerminalKey) return false;
    onTerminalKey(key);
    this.#props.onPendingModifiersConsumed?.();
    return true;
  }
}

function toScreenOptions({ xtermTheme, scrollbackLines, fontFamily, fontSize }: Props): TerminalScreenOptions {
  return { theme: xtermTheme, scrollbackLines, fontFamily, fontSize };
}
