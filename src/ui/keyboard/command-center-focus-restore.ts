/** Whatever can have the keyboard; on a page, an element. */
export interface Focusable {
  focus: () => void;
}

let element: Focusable | null = null;

/** Remembers where the person was typing, so that the command center can give the keyboard back when it closes. */
export function setCommandCenterFocusRestoreElement(next: Focusable | null): void {
  element = next;
}

/** What is remembered, which is then forgotten. */
export function takeCommandCenterFocusRestoreElement(): Focusable | null {
  const taken = element;
  element = null;
  return taken;
}

/** For a command that leads elsewhere: the keyboard does not go back behind it. */
export function clearCommandCenterFocusRestoreElement(): void {
  element = null;
}
