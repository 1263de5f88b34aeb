import { encodeTerminalPaste } from "@/terminal/input/encode-terminal-paste";
import { dispatchTerminalKeyInput } from "@/terminal/input/terminal-keys";
import { DEFAULT_TERMINAL_INPUT_MODE_STATE } from "@/terminal/input/terminal-input-modes";
import { getShortcutOs } from "@/ui/keyboard/shortcut-os";

/** A terminal that hasn't appeared by then can't. */
const LONGEST_WAIT_MS = 10_000;
const modifierKeys = ["Shift", "Control", "Alt", "AltGraph", "Meta", "CapsLock"];

/**
 * Keeps what is typed from now on for a terminal that was asked for, until that has the keyboard. Whoever does anything
 * else meanwhile goes on there.
 */
export function typeAhead() {
  const listening = new AbortController();
  const stop = () => listening.abort();
  const options = { capture: true, signal: listening.signal };
  const timer = setTimeout(stop, LONGEST_WAIT_MS);
  listening.signal.addEventListener("abort", () => clearTimeout(timer));

  let waiting = "";
  let send = (data: string): void => {
    waiting += data;
  };
  const take = (event: Event, data: string) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    if (data) send(data);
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
    /** The terminal is there: what has come so far goes to it at once, and the rest as it comes. */
    sendTo(terminal: (data: string) => void): void {
      send = terminal;
      if (waiting) terminal(waiting);
    },
  };
}
