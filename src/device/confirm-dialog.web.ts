import type { ConfirmDialogOptions } from "./confirm-dialog-options";
import { getDesktopHost } from "./desktop-bridge";

/** By then the page has also heard of the key that answered. */
const ANSWERED_MS = 100;

/** Asks before a step that cannot be taken back. A browser shows its own buttons. */
export async function confirmDialog(options: ConfirmDialogOptions): Promise<boolean> {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement)) return ask(options);
  // Else the Enter that answers would also press what has the focus.
  focused.blur();
  try {
    return await ask(options);
  } finally {
    setTimeout(() => {
      if (document.activeElement === document.body) focused.focus({ preventScroll: true });
    }, ANSWERED_MS);
  }
}

async function ask({ title, message, confirmLabel, cancelLabel, destructive }: ConfirmDialogOptions): Promise<boolean> {
  const answer = await getDesktopHost()?.dialog?.ask?.(message, {
    title,
    okLabel: confirmLabel ?? "Confirm",
    cancelLabel: cancelLabel ?? "Cancel",
    kind: destructive ? "warning" : "info",
  });
  if (typeof answer === "boolean") return answer;
  if (typeof window.confirm !== "function") {
    throw new Error("[ConfirmDialog] No web confirmation backend is available.");
  }
  return window.confirm(`${title}\n\n${message}`);
}
