import type { TerminalKeyModifiers } from "../input/terminal-keys";

/** A control of the rows below a terminal: what the keyboards of phones lack. */
export type TerminalVirtualKeyboardControl =
  | { type: "key"; button: { id: string; label: string; key: string; name: string } }
  | { type: "modifier"; modifier: keyof TerminalKeyModifiers }
  | { type: "paste" }
  | { type: "keyboardToggle" };

function key(id: string, label: string, name: string, code = name): TerminalVirtualKeyboardControl {
  return { type: "key", button: { id, label, name, key: code } };
}

export const TERMINAL_VIRTUAL_KEYBOARD_ROWS: readonly (readonly TerminalVirtualKeyboardControl[])[] = [
  [
    key("escape", "Esc", "Escape"),
    { type: "modifier", modifier: "ctrl" },
    { type: "modifier", modifier: "alt" },
    { type: "modifier", modifier: "shift" },
    { type: "paste" },
    { type: "keyboardToggle" },
  ],
  [
    key("tab", "Tab", "Tab"),
    key("left", "←", "Left", "ArrowLeft"),
    key("up", "↑", "Up", "ArrowUp"),
    key("down", "↓", "Down", "ArrowDown"),
    key("right", "→", "Right", "ArrowRight"),
    key("enter", "↵", "Enter"),
  ],
];

export function getTerminalVirtualKeyboardControlId(control: TerminalVirtualKeyboardControl): string {
  if (control.type === "key") return control.button.id;
  return control.type === "modifier" ? control.modifier : control.type;
}
