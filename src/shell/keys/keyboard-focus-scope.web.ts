import type { KeyboardFocusScope } from "@/ui/shortcuts/shortcut-bindings";

interface Options {
  /** Of the key's event. */
  target: EventTarget | null;
  commandCenterOpen: boolean;
}

/** Says where the person is typing. Rooms are known by their test ids. */
export function resolveKeyboardFocusScope({
  target,
  commandCenterOpen,
}: Options): Exclude<KeyboardFocusScope, "browser"> {
  const elements = getFocusedElements(target);
  const isInside = (selector: string) => elements.some((element) => element.closest(selector));
  // A terminal needs the keys for itself, whatever lies above it.
  if (isInside("[data-testid=terminal-surface], .xterm")) return "terminal";
  const isInCommandCenter = isInside("[data-testid=command-center-panel], [data-testid=command-center-input]");
  if (commandCenterOpen && isInCommandCenter) return "command-center";
  if (isInside("[data-testid=message-input-root]")) return "message-input";
  if (commandCenterOpen) return "command-center";
  return elements.some(isEditable) ? "editable" : "other";
}

function getFocusedElements(target: EventTarget | null): Element[] {
  const element = target instanceof Node && !(target instanceof Element) ? target.parentElement : target;
  return [element, document.activeElement].filter((candidate) => candidate instanceof Element);
}

function isEditable(element: Element): boolean {
  return element.matches("input, textarea, select") || (element instanceof HTMLElement && element.isContentEditable);
}
