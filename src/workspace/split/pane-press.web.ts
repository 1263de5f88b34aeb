/**
 * A press in a pane may select text there. The pane comes into use only once the press is over, since its message field
 * then takes the focus.
 */
export function afterPress(act: () => void): void {
  const ended = new AbortController();
  const end = () => {
    ended.abort();
    act();
  };
  // Before whatever the end of the press does by itself: a tab that is dropped takes the focus to its new pane.
  for (const event of ["pointerup", "pointercancel"])
    window.addEventListener(event, end, { capture: true, signal: ended.signal });
}
