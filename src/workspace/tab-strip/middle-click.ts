/** A page's middle button closes a tab, and a phone has none. */
export const withMiddleClick = (close: () => void) => ({
  onAuxClick(event: { button: number; preventDefault: () => void }) {
    if (event.button !== 1) return;
    event.preventDefault();
    close();
  },
});
