import { moveFocusOnceGone } from "./focus-return";

/** For a control that leads to another screen: once this one is out of sight, the same control there has the focus. */
export function passFocusOn(): void {
  const { activeElement, body } = document;
  if (activeElement instanceof HTMLElement && activeElement !== body) moveFocusOnceGone(activeElement, []);
}
