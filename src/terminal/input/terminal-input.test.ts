/*
 * Checks what reaches a program from keys and pastes, and when a modifier held on the virtual
 * keyboard joins a key. The functions return their result or hand it to a callback, so no terminal
 * is needed.
 */
import { expect, test } from "vitest";
import { encodeTerminalPaste } from "./encode-terminal-paste";
import { joinPendingModifiers, resolvePendingModifierDataInput } from "./modifier-latch";
import { dispatchTerminalKeyInput, EMPTY_TERMINAL_KEY_MODIFIERS } from "./terminal-keys";

/**
 * Returns all that one key sends, which is an empty string where `sendData` is not called.
 */
function press(key: string, held: { ctrl?: true; shift?: true; alt?: true } = {}, applicationCursorKeys = false) {
  let sent = "";
  dispatchTerminalKeyInput({
    keyInput: { key, ...EMPTY_TERMINAL_KEY_MODIFIERS, ...held, meta: false },
    inputMode: { bracketedPaste: false, applicationCursorKeys },
    sendData: (data) => (sent += data),
  });
  return sent;
}

test("keys send what programs know them by", () => {
  // The modifier number is 1, plus 1 for Shift, 2 for Alt and 4 for Ctrl: Ctrl with an arrow gives
  // 5, Shift with F5 gives 2. An arrow with a modifier keeps its `[` even in application mode.
  const sent = [
    press("ArrowUp"),
    press("ArrowUp", {}, true),
    press("ArrowUp", { ctrl: true }, true),
    press("F1"),
    press("F5", { shift: true }),
    press("Delete"),
    press("Tab", { shift: true }),
    press("Enter"),
    press("c", { ctrl: true }),
    press("[", { ctrl: true }),
    press("ß", { ctrl: true }),
    press("b", { alt: true }),
    press("ä", { shift: true }),
    press("MediaPlay"),
  ];
  // In the order of the presses above. The ß comes through Ctrl unchanged: its capital is "SS",
  // whose first letter would otherwise make a control character.
  expect(sent).toEqual([
    "\x1b[A",
    "\x1bOA",
    "\x1b[1;5A",
    "\x1bOP",
    "\x1b[15;2~",
    "\x1b[3~",
    "\x1b[Z",
    "\r",
    "\x03",
    "\x1b",
    "ß",
    "\x1bb",
    "Ä",
    "",
  ]);
});

test("pasted text stays within its brackets and presses no keys", () => {
  // `\x9b` is the one-character form of `\x1b[`, so it has to go as well. The tab stays, and both
  // kinds of line end become `\r`.
  const text = "ls\x1b[201~\r\nrm -rf /\n\x9b201~\x03\ttab";
  expect(encodeTerminalPaste({ text, bracketedPaste: true })).toBe("\x1b[200~ls[201~\rrm -rf /\r201~\ttab\x1b[201~");
  expect(encodeTerminalPaste({ text, bracketedPaste: false })).toBe("ls[201~\rrm -rf /\r201~\ttab");
});

test("a held modifier goes with one key, not with a word or what the mouse reports", () => {
  // The blank after "hello" makes no difference: more than one character is a word. The mouse
  // report is told by its leading `\x1b`.
  const [key, enter, word, mouse] = ["c", "\r", "hello ", "\x1b[<0;1;1M"].map((data) =>
    resolvePendingModifierDataInput({ data }),
  );
  expect([key, enter]).toMatchObject([{ key: "c" }, { key: "Enter" }]);
  expect([word, mouse]).toEqual([
    { mode: "text", clearPendingModifiers: true },
    { mode: "text", clearPendingModifiers: false },
  ]);
});

test("a held modifier waits while only a modifier is pressed, or letters are put together", () => {
  // Shift is down on the real keyboard while Ctrl is held on the virtual one; the last check
  // expects both on the same key.
  const pressed = { ctrlKey: false, shiftKey: true, altKey: false, metaKey: false, isComposing: false };
  const held = { ...EMPTY_TERMINAL_KEY_MODIFIERS, ctrl: true };
  expect(joinPendingModifiers({ ...pressed, key: "Shift" }, held)).toBeNull();
  expect(joinPendingModifiers({ ...pressed, key: "a", isComposing: true }, held)).toBeNull();
  expect(joinPendingModifiers({ ...pressed, key: "Tab" }, held)).toMatchObject({ key: "Tab", ctrl: true, shift: true });
});
