/*
 * Turns the app's calls into scripts that run in a web view, and the page's text messages into
 * calls of the current props. A command gets its stream key in #send, waits in the outbox or goes
 * on in #post, and is injected by #deliver. What comes back enters by receive, which keeps the
 * readiness state itself and passes the rest to #handle if its stream is both wanted and mounted.
 * The order is load, bridgeReady, mount, rendererReady. A timer guards each of the two answers,
 * and when one runs out reset asks for a new page.
 */
import type { TerminalState } from "@/protocol/terminal-records";
import { normalizeWorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { EMPTY_TERMINAL_KEY_MODIFIERS } from "../input/terminal-keys";
import type { TerminalFindMember, TerminalRendererHandle, TerminalRendererProps } from "../renderer/terminal-renderer";
import { TerminalTextDecoder } from "../renderer/terminal-text-decoder";
import type { TerminalSize } from "../size/terminal-size";
import {
  buildTerminalMessageScript,
  parseTerminalPageMessage,
  shouldHandleTerminalBridgeMessage,
  shouldResetForMissingRendererReady,
  terminalBlurScript,
  type TerminalAppMessage,
  type TerminalPageMessage,
} from "./terminal-page-messages";

type Props = Omit<TerminalRendererProps, "ref">;
/**
 * Goes through the union one member at a time. A plain Omit on the whole union would keep just the
 * fields that all messages share.
 */
type Body<Message> = Message extends unknown ? Omit<Message, "streamKey"> : never;

/** What shows the page. */
interface PageView {
  injectJavaScript: (script: string) => void;
  requestFocus: () => void;
}

interface Surroundings {
  dismissKeyboard: () => void;
  openUrl: (url: string) => void;
  /** The page did not start, or has ended: another one is needed. */
  onReset: () => void;
}

/**
 * Each reset doubles the wait up to the limit: 2500, 5000, 10000, 20000, 40000, then 60000 instead
 * of 80000. It is not lowered again while the bridge lives.
 */
const FIRST_PATIENCE_MS = 2500;
const LONGEST_PATIENCE_MS = 60_000;

/**
 * Talks to the page in which a phone shows a terminal. What is said before the page listens waits, and follows the
 * terminal that it is about. A page that does not answer is replaced; the next one gets more time, for slow phones.
 */
export class TerminalBridge implements TerminalRendererHandle {
  readonly find: TerminalFindMember = {
    setWidgetSize: (size) => this.#send({ type: "findWidgetSize", size }),
    search: (query, direction) => this.#send({ type: "find", query, direction }),
    clear: () => this.#send({ type: "clearFind" }),
  };
  readonly #surroundings: Surroundings;
  readonly #decoder = new TerminalTextDecoder();
  #props: Props;
  #view: PageView | null = null;
  /**
   * Set by the first message that can be parsed, and taken back by reset so that the next page may
   * load.
   */
  #hasLoaded = false;
  /**
   * Each entry keeps the stream key it was sent with, so after a switch the page can drop what was
   * meant for the earlier stream.
   */
  #outbox: TerminalAppMessage[] = [];
  #isPageReady = false;
  #pageReadyCount = 0;
  #rendererReadyCount = 0;
  /**
   * The stream of the last mount message; #readyKey follows once the page confirms it. Both are
   * null while a page is loading.
   */
  #mountedKey: string | null = null;
  #readyKey: string | null = null;
  #onSelectionTaken: ((text: string) => void) | null = null;
  #patience = FIRST_PATIENCE_MS;
  #pageTimer: ReturnType<typeof setTimeout> | undefined;
  #rendererTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(props: Props, surroundings: Surroundings) {
    this.#props = props;
    this.#surroundings = surroundings;
  }

  /** For `ref`. */
  readonly setView = (view: PageView | null): void => {
    this.#view = view;
  };

  /** The page itself, and nothing after it: whatever came instead would be given the terminal, and could type in it. */
  mayLoad(url: string): boolean {
    // The first pattern must match to its end and the second is a prefix: "about:blank" passes,
    // "about:blank#x" does not. Once the page has spoken, every address is refused.
    return !this.#hasLoaded && /^(about:blank$|data:)/.test(url);
  }

  /** The props of the latest drawing. */
  update(props: Props): void {
    const before = this.#props;
    this.#props = props;
    if (before.streamKey !== props.streamKey) {
      this.#decoder.end();
      // If the page is not ready yet, bridgeReady will mount whatever stream the props name by
      // then.
      if (this.#isPageReady) this.#mount();
    } else if (this.#mountedKey !== null) {
      // Without a mounted stream there is nothing to tell: the mount to come carries the newest
      // settings anyway.
      this.#tellChanges(before, props);
    }
    const { focusRequestToken = 0, resizeRequestToken = 0 } = props;
    // A token asks once, when it changes to a number above 0. Going from 3 to 4 focuses; drawing
    // again with 4 does nothing.
    if (focusRequestToken > 0 && focusRequestToken !== before.focusRequestToken) {
      this.claimSize();
      this.#send({ type: "focus" });
      this.#view?.requestFocus();
    }
    if (resizeRequestToken > 0 && resizeRequestToken !== before.resizeRequestToken)
      this.#send({ type: "resize", forceClaim: false, shouldClaim: false });
  }

  /**
   * The outbox is kept here, unlike in #forget, so what was said before or during loading still
   * reaches this page after its mount.
   */
  loadStarted(): void {
    this.#isPageReady = false;
    this.#mountedKey = null;
    this.#readyKey = null;
    // The timer compares this count with the later one, so a bridgeReady that came in the meantime
    // prevents the reset.
    const count = this.#pageReadyCount;
    clearTimeout(this.#pageTimer);
    this.#pageTimer = setTimeout(() => {
      if (this.#pageReadyCount === count && !this.#isPageReady) this.reset();
    }, this.#patience);
  }

  /** The page is gone, or as good as that. What was waiting for it comes again when the terminal is followed anew. */
  reset(): void {
    // Comes first, so that neither old timers nor queued messages carry over to the next page. The
    // longer patience and the cleared #hasLoaded must likewise be in place before onReset brings
    // that page.
    this.#forget();
    this.#hasLoaded = false;
    this.#patience = Math.min(2 * this.#patience, LONGEST_PATIENCE_MS);
    this.#reportReady(this.#props.streamKey, false);
    this.#props.onSelectionChange?.(false);
    this.#surroundings.onReset();
  }

  end(): void {
    const key = this.#mountedKey;
    if (key !== null) {
      this.#reportReady(key, false);
      // Delivered directly and before #forget, which clears the mounted key. The key is the
      // mounted one, which the page compares with its own.
      this.#deliver({ type: "unmount", streamKey: key });
    }
    this.#forget();
  }

  receive(text: string): void {
    const message = parseTerminalPageMessage(text);
    // Text that is no known message changes nothing, not even #hasLoaded.
    if (!message) return;
    this.#hasLoaded = true;
    if (message.type === "bridgeReady") {
      this.#isPageReady = true;
      this.#pageReadyCount += 1;
      clearTimeout(this.#pageTimer);
      this.#mount();
    } else if (message.type === "rendererReady") {
      // Skips the check of both keys below, since #takeReady compares the stream itself.
      this.#takeReady(message);
    } else {
      const keys = { desiredStreamKey: this.#props.streamKey, mountedStreamKey: this.#mountedKey };
      if (shouldHandleTerminalBridgeMessage(message, keys)) this.#handle(message);
    }
  }

  writeOutput(bytes: Uint8Array): void {
    const text = this.#decoder.decodeNext(bytes);
    // Bytes that yield no text yet send no message.
    if (text) this.#send({ type: "writeOutput", text });
  }

  restoreOutput(bytes: Uint8Array): void {
    const text = this.#decoder.decodeWhole(bytes);
    if (text) this.#send({ type: "restoreOutput", text });
  }

  renderSnapshot(state: TerminalState | null): void {
    this.#decoder.end();
    this.#send({ type: "renderSnapshot", state });
  }

  adoptSize({ rows, cols }: TerminalSize): void {
    this.#send({ type: "adoptSize", size: { rows, cols } });
  }

  followOutput(): void {
    this.#send({ type: "followOutput" });
  }

  paste(text: string): void {
    this.#send({ type: "paste", text });
  }

  async copySelection(clipboard: { writeText: (text: string) => Promise<void> }): Promise<string> {
    // The text comes back in a separate selectionTaken message, which #handle passes to this
    // resolver. If the page is given up first, #forget resolves with an empty string: the caller
    // gets an answer and the clipboard stays as it was.
    const text = await new Promise<string>((resolve) => {
      this.#onSelectionTaken = resolve;
      this.#send({ type: "takeSelection" });
    });
    if (text) await clipboard.writeText(text);
    return text;
  }

  clear(): void {
    this.#decoder.end();
    this.#send({ type: "clear" });
  }

  claimSize(): void {
    // No shouldClaim is given, which the page takes as true.
    this.#send({ type: "resize", forceClaim: true });
  }

  showKeyboard(): void {
    // With forceRefocus the page blurs the terminal before focusing it, so the focus is taken anew
    // even where it was already held.
    this.#send({ type: "focus", forceRefocus: true });
    this.#view?.requestFocus();
  }

  blur(): void {
    // Goes past the outbox: a blur that waited for the page would take the focus away at some
    // later moment.
    this.#view?.injectJavaScript(terminalBlurScript);
    this.#surroundings.dismissKeyboard();
  }

  #mount(): void {
    const { streamKey } = this.#props;
    const { scrollbackLines, xtermTheme: theme, fontFamily, fontSize, initialSnapshot = null } = this.#props;
    const { pendingModifiers = EMPTY_TERMINAL_KEY_MODIFIERS, swipeGesturesEnabled = false } = this.#props;
    this.#mountedKey = streamKey;
    this.#readyKey = null;
    const look = { scrollbackLines, theme, fontFamily, fontSize, pendingModifiers, swipeGesturesEnabled };
    // Must precede the queued messages, because the page ignores everything about a stream that it
    // has not mounted.
    this.#deliver({ type: "mount", streamKey, initialSnapshot, ...look });
    // splice empties the outbox while handing over its content, so a second mount does not repeat
    // it.
    for (const message of this.#outbox.splice(0)) this.#deliver(message);
    // If this is 3 and the terminal reports ready, the count becomes 4 and the timer is stopped. A
    // count still at 3, with the same stream mounted and unconfirmed, leads to a reset.
    const expectedReadyVersion = this.#rendererReadyCount;
    clearTimeout(this.#rendererTimer);
    this.#rendererTimer = setTimeout(() => {
      const isMissing = shouldResetForMissingRendererReady({
        expectedReadyVersion,
        currentReadyVersion: this.#rendererReadyCount,
        expectedStreamKey: streamKey,
        mountRequestedStreamKey: this.#mountedKey,
        rendererReadyStreamKey: this.#readyKey,
      });
      if (isMissing) this.reset();
    }, this.#patience);
  }

  #tellChanges(before: Props, props: Props): void {
    const { xtermTheme: theme, scrollbackLines: lines, fontFamily, fontSize } = props;
    // Compared by identity: a new theme object is sent even if its colours are the same.
    if (before.xtermTheme !== theme) this.#send({ type: "setTheme", theme });
    if (before.scrollbackLines !== lines) this.#send({ type: "setScrollback", lines });
    if (before.fontFamily !== fontFamily || before.fontSize !== fontSize)
      this.#send({ type: "setFont", fontFamily, fontSize });
    const { pendingModifiers = EMPTY_TERMINAL_KEY_MODIFIERS, swipeGesturesEnabled: enabled = false } = props;
    // The raw props are compared, and the default is filled in just for the message, so a value
    // that was removed is sent as its default.
    if (before.pendingModifiers !== props.pendingModifiers)
      this.#send({ type: "setPendingModifiers", pendingModifiers });
    if (before.swipeGesturesEnabled !== props.swipeGesturesEnabled)
      this.#send({ type: "setSwipeGesturesEnabled", enabled });
  }

  #takeReady({ streamKey, isReady }: Extract<TerminalPageMessage, { type: "rendererReady" }>): void {
    // Readiness of another stream is still reported to the props, but must not stop the timer of
    // the stream being waited for.
    if (streamKey === this.#mountedKey) {
      this.#readyKey = isReady ? streamKey : null;
      if (isReady) {
        this.#rendererReadyCount += 1;
        clearTimeout(this.#rendererTimer);
      }
    }
    this.#reportReady(streamKey, isReady);
  }

  #handle(message: Exclude<TerminalPageMessage, { type: "bridgeReady" | "rendererReady" }>): void {
    const props = this.#props;
    switch (message.type) {
      case "input":
        return props.onInput?.(message.data);
      case "resize": {
        const { rows, cols, shouldClaim = true, forceClaim } = message;
        // forceClaim is passed on just when true; otherwise the field is absent, not false. A
        // missing shouldClaim counts as true.
        return props.onResize?.({ rows, cols, shouldClaim, ...(forceClaim && { forceClaim }) });
      }
      case "terminalKey": {
        const { key, ctrl, shift, alt, meta } = message;
        return props.onTerminalKey?.({ key, ctrl, shift, alt, meta });
      }
      case "pendingModifiersConsumed":
        return props.onPendingModifiersConsumed?.();
      case "inputModeChange":
        return props.onInputModeChange?.(message.state);
      case "focus":
        return props.onFocus?.();
      case "selectionChange":
        return props.onSelectionChange?.(message.hasSelection);
      case "selectionTaken":
        return this.#onSelectionTaken?.(message.text);
      case "fellBehind":
        return props.onFellBehind?.();
      case "openExternalUrl":
        return this.#surroundings.openUrl(message.url);
      case "swipeLeft":
        return props.onSwipeLeft?.();
      case "swipeRight":
        return props.onSwipeRight?.();
      case "findRequest":
        return props.onFindRequest?.();
      case "findResult":
        return props.onFindResult?.(message.result);
      case "resolveLocalFileLink":
        return void this.#answerFileLink(message);
      case "openLocalFileLink": {
        const target = normalizeWorkspaceFileLocation(message.target);
        // A target that normalizing turns into nothing opens nothing.
        if (target) props.onOpenLocalFileLink?.(target, message.disposition);
      }
    }
  }

  async #answerFileLink({
    streamKey,
    requestId,
    source,
  }: Extract<TerminalPageMessage, { type: "resolveLocalFileLink" }>): Promise<void> {
    // No handler, a rejection and an unknown file all end as null, so the page gets an answer in
    // each case.
    const target = await this.#props.onResolveLocalFileLink?.(source).catch(() => null);
    // Uses the key of the request, not of the current props as #send would. If the stream has
    // changed during the wait, the page drops the answer instead of giving it to the wrong
    // terminal.
    this.#post({ type: "resolveLocalFileLinkResponse", streamKey, requestId, target: target ?? null });
  }

  #reportReady(streamKey: string, isReady: boolean): void {
    this.#props.onRendererReadyChange?.({ streamKey, isReady });
  }

  #send(message: Body<TerminalAppMessage>): void {
    this.#post({ ...message, streamKey: this.#props.streamKey });
  }

  #post(message: TerminalAppMessage): void {
    if (this.#isPageReady) this.#deliver(message);
    else this.#outbox.push(message);
  }

  #deliver(message: TerminalAppMessage): void {
    // Without a view the message is dropped, not queued.
    this.#view?.injectJavaScript(buildTerminalMessageScript(message));
  }

  #forget(): void {
    clearTimeout(this.#pageTimer);
    clearTimeout(this.#rendererTimer);
    this.#isPageReady = false;
    this.#outbox = [];
    this.#mountedKey = null;
    this.#readyKey = null;
    // Resolving a promise that is already settled has no effect, so this may run after every
    // selection.
    this.#onSelectionTaken?.("");
  }
}
