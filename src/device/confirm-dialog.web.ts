import type { ConfirmDialogOptions } from "./confirm-dialog-options";
import { getDesktopHost } from "./desktop-bridge";

/** Asks before a step that cannot be taken back. A browser shows its own buttons. */
export async function confirmDialog(options: ConfirmDialogOptions): Promise<boolean> {
  const { title, message, confirmLabel, cancelLabel, destructive } = options;
  // Else the Enter that answers would also press what has the focus.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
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
