/** Whether the focus is on something that Enter presses. */
export function isControlFocused(): boolean {
  return document.activeElement?.matches('button, a[href], [role="button"]') ?? false;
}
