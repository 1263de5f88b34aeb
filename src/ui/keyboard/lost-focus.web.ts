/** What had the keyboard's focus is gone. On a touch screen nothing has it most of the time. */
export function hasLostFocus(): boolean {
  return document.activeElement === document.body && matchMedia("(pointer: fine)").matches;
}
