import { encodeTerminalPaste } from "@/terminal/input/encode-terminal-paste";
import { dispatchTerminalKeyInput } from "@/terminal/input/terminal-keys";
import { DEFAULT_TERMINAL_INPUT_MODE_STATE } from "@/terminal/input/terminal-input-modes";
import { getShortcutOs } from "@/ui/keyboard/shortcut-os";

/** A terminal that hasn't appeared by then can't. */
const LONGEST_WAIT_MS = 10_000;
const modifierKeys = ["Shift", "Control", "Alt", "AltGraph", "Meta", "CapsLock"];

/**
 * Keeps what is typed from now on for a terminal that was asked for, until that has the keyboard. It ends when the
 * person does anything else meanwhile. By then the terminal has the size of its pane: a program that was typed ahead
 * never starts in another.
 */
export function typeAhead() {
  const listening = new AbortController();
  const stop = () => listening.abort();
  const options = { capture: true, signal: listening.signal };
  const timer = setTimeout(stop, LONGEST_WAIT_MS);
  let waiting = "";
  let terminal: ((data: string) => void) | null = null;
  const deliver = () => {
    if (!terminal || !listening.signal.aborted || !waiting) return;
    terminal(waiting);
    waiting = "";
  };
  listening.signal.addEventListener("abort", () => {
    clearTimeout(timer);
    // The pane claims its size right after it has taken the keyboard, and before any other key can come.
    queueMicrotask(deliver);
  });
  const take = (event: Event, data: string) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    waiting += data;
  };

  function takeKey(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, metaKey, shiftKey } = event;
    if (modifierKeys.includes(key)) return;
    // On many keyboards "@" and "|" need a modifier.
    const isMacCharacter = altKey && !ctrlKey && !metaKey && getShortcutOs() === "mac";
    const isCharacter = key.length === 1 && (isMacCharacter || event.getModifierState("AltGraph"));
    if ((ctrlKey || altKey || metaKey) && !isCharacter) {
      // What is pasted comes as an event of its own.
      if (key.toLowerCase() !== "v") stop();
      return;
    }
    const keyInput = { key, shift: shiftKey && key.length > 1, ctrl: false, alt: false, meta: false };
    dispatchTerminalKeyInput({
      keyInput,
      inputMode: DEFAULT_TERMINAL_INPUT_MODE_STATE,
      sendData: (data) => take(event, data),
    });
  }

  window.addEventListener("keydown", takeKey, options);
  window.addEventListener(
    "paste",
    (event) => {
      const text = event.clipboardData?.getData("text/plain") ?? "";
      take(event, encodeTerminalPaste({ text, bracketedPaste: false }));
    },
    options,
  );
  window.addEventListener("pointerdown", stop, options);
  window.addEventListener(
    "focusin",
    ({ target }) => {
      if (target instanceof Element && target.closest(".terminal-box")) stop();
    },
    options,
  );

  return {
    stop,
    /** The terminal is there, and gets all of it as soon as it has the keyboard, or the person does anything else. */
    sendTo(created: (data: string) => void): void {
      terminal = created;
      deliver();
    },
  };
}
