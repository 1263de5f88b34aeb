/*
 * Runs inside the page and keeps at most one terminal there. Messages from the app enter by
 * receive: a mount replaces the current terminal, and others act on it if they name its stream.
 * Events of the screen go the other way, through say, which adds the stream key, and post, which
 * hands JSON text to the app. The last lines must stay in their order, since the app begins to
 * send as soon as it hears bridgeReady.
 */
import { findShortcutPlatform, isFindShortcut } from "@/ui/pane-find/find-shortcut";
import { joinPendingModifiers } from "../input/modifier-latch";
import type { TerminalFileTarget } from "../links/terminal-file-links";
import { TerminalScreen, type TerminalScreenEvents, type TerminalScreenOptions } from "../web/terminal-screen";
import type { TerminalAppMessage, TerminalPageMessage } from "./terminal-page-messages";

type Mount = Extract<TerminalAppMessage, { type: "mount" }>;
/**
 * Messages without a stream key, such as bridgeReady, become never, so say cannot send them.
 */
type Body<Message> = Message extends { streamKey: string } ? Omit<Message, "streamKey"> : never;

interface PhoneWindow extends Window {
  ReactNativeWebView?: { postMessage: (text: string) => void };
  __RUVAK_TERMINAL_WEBVIEW_RECEIVE__?: (message: TerminalAppMessage) => void;
  __RUVAK_TERMINAL_WEBVIEW_BLUR__?: () => void;
}

const phone = window as PhoneWindow;
/**
 * Where no ReactNativeWebView is present, this does nothing.
 */
const post = (message: TerminalPageMessage) => phone.ReactNativeWebView?.postMessage(JSON.stringify(message));

/** One terminal in the page, as the app has asked for it. */
class MountedTerminal {
  readonly screen: TerminalScreen;
  /**
   * Not just the first request: change writes into this object, so it holds the settings in force.
   */
  readonly #mount: Mount;
  readonly #box = document.createElement("div");
  readonly #fileRequests = new Map<string, (target: TerminalFileTarget | null) => void>();

  constructor(mount: Mount) {
    this.#mount = mount;
    this.#box.style.flex = "1";
    document.body.append(this.#box);
    document.body.style.background = mount.theme.background ?? "";
    // The handlers read #mount and not screen, so an event that comes while the screen is still
    // being made finds what it needs.
    this.screen = new TerminalScreen(this.#box, toScreenOptions(mount), this.#listen());
    if (mount.initialSnapshot) this.screen.show(mount.initialSnapshot);
    // Said after the snapshot has been handed to the screen. This is the answer that the app's
    // timer waits for.
    this.say({ type: "rendererReady", isReady: true });
  }

  get streamKey(): string {
    return this.#mount.streamKey;
  }

  say(message: Body<TerminalPageMessage>): void {
    // The key comes last, so it wins over a streamKey in the message.
    post({ ...message, streamKey: this.streamKey });
  }

  change(change: Partial<Mount>): void {
    // Modifiers and swipe gestures are no options of the screen. Storing them here is enough, as
    // they are looked up at the next key or swipe.
    Object.assign(this.#mount, change);
    document.body.style.background = this.#mount.theme.background ?? "";
    this.screen.setOptions(toScreenOptions(this.#mount));
  }

  answerFile(requestId: string, target: TerminalFileTarget | null): void {
    // An id that is unknown or already answered is ignored; deleting the entry lets each request
    // be answered once.
    this.#fileRequests.get(requestId)?.(target);
    this.#fileRequests.delete(requestId);
  }

  end(): void {
    this.screen.dispose();
    this.#box.remove();
  }

  #listen(): TerminalScreenEvents {
    // Numbers the requests of this terminal "1", "2" and so on. Another terminal starts at "1"
    // again, and the stream key tells their answers apart.
    let requests = 0;
    return {
      input: (data) => this.say({ type: "input", data }),
      key: (event) => this.#takeKey(event),
      resize: (request) => this.say({ type: "resize", ...request }),
      inputModes: (state) => this.say({ type: "inputModeChange", state }),
      selection: (hasSelection) => this.say({ type: "selectionChange", hasSelection }),
      focus: () => this.say({ type: "focus" }),
      fellBehind: () => this.say({ type: "fellBehind" }),
      findResult: (result) => this.say({ type: "findResult", result }),
      openUrl: (url) => this.say({ type: "openExternalUrl", url }),
      openFile: (target, disposition) => this.say({ type: "openLocalFileLink", target, disposition }),
      resolveFile: (text) =>
        new Promise((resolve) => {
          const requestId = String((requests += 1));
          this.#fileRequests.set(requestId, resolve);
          this.say({ type: "resolveLocalFileLink", requestId, source: { text } });
        }),
      swipe: (direction) => {
        if (this.#mount.swipeGesturesEnabled) this.say({ type: direction === "left" ? "swipeLeft" : "swipeRight" });
      },
    };
  }

  #takeKey(event: KeyboardEvent): boolean {
    // Comes before the modifiers are joined, so opening the search does not use up a modifier that
    // is waiting.
    if (isFindShortcut(event, findShortcutPlatform())) {
      this.say({ type: "findRequest" });
      return true;
    }
    const key = joinPendingModifiers(event, this.#mount.pendingModifiers);
    // Nothing to join: false leaves the key to the screen, and the waiting modifiers stay.
    if (!key) return false;
    // The key goes first, so the app has it before it hears that the modifiers are used up.
    this.say({ type: "terminalKey", ...key });
    this.say({ type: "pendingModifiersConsumed" });
    return true;
  }
}

function toScreenOptions({ theme, scrollbackLines, fontFamily, fontSize }: Mount): TerminalScreenOptions {
  return { theme, scrollbackLines, fontFamily, fontSize };
}

let mounted: MountedTerminal | null = null;

function receive(message: TerminalAppMessage): void {
  if (message.type === "mount") {
    // Applies even when the stream is the same: a mount starts over with a new screen, and the old
    // box must leave the body first.
    mounted?.end();
    mounted = new MountedTerminal(message);
    return;
  }
  // Drops what was queued for an earlier stream, and everything except a mount while no terminal
  // is there.
  if (!mounted || message.streamKey !== mounted.streamKey) return;
  const { screen } = mounted;
  switch (message.type) {
    case "unmount":
      mounted.end();
      mounted = null;
      return;
    case "writeOutput":
      return screen.write(message.text);
    case "restoreOutput":
      return screen.restore(message.text);
    case "renderSnapshot":
      return screen.show(message.state);
    case "adoptSize":
      return screen.adoptSize(message.size);
    case "followOutput":
      return screen.followOutput();
    case "takeSelection":
      // Answered in any case, even with empty text, because the app is waiting for a reply.
      return mounted.say({ type: "selectionTaken", text: screen.takeSelection() });
    case "paste":
      return screen.paste(message.text);
    case "clear":
      return screen.clear();
    case "resize":
      // The app says false when it just wants the size reported; left out, it means a claim.
      return screen.reportSize({ shouldClaim: message.shouldClaim ?? true, forceClaim: message.forceClaim });
    case "focus":
      if (message.forceRefocus) screen.blur();
      return screen.focus();
    case "setTheme":
      return mounted.change({ theme: message.theme });
    case "setScrollback":
      return mounted.change({ scrollbackLines: message.lines });
    case "setFont":
      // JSON leaves out an undefined fontFamily. Naming it here still puts undefined into the
      // stored settings, so the earlier font does not linger.
      return mounted.change({ fontFamily: message.fontFamily, fontSize: message.fontSize });
    case "setPendingModifiers":
      return mounted.change({ pendingModifiers: message.pendingModifiers });
    case "setSwipeGesturesEnabled":
      return mounted.change({ swipeGesturesEnabled: message.enabled });
    case "find":
      return screen.find.search(message.query, message.direction);
    case "clearFind":
      return screen.find.clear();
    case "findWidgetSize":
      return screen.find.setWidgetSize(message.size);
    case "resolveLocalFileLinkResponse":
      return mounted.answerFile(message.requestId, message.target);
  }
}

// By these names the app calls them.
/* oxlint-disable no-underscore-dangle */
phone.__RUVAK_TERMINAL_WEBVIEW_RECEIVE__ = receive;
// Looks up the terminal at the time of the call, so it follows every mount and does nothing after
// an unmount.
phone.__RUVAK_TERMINAL_WEBVIEW_BLUR__ = () => mounted?.screen.blur();
post({ type: "bridgeReady" });
