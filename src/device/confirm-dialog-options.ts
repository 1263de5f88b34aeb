export interface ConfirmDialogOptions {
  title: string;
  message: string;
  /** "Confirm" when left out. */
  confirmLabel?: string | null;
  /** "Cancel" when left out. */
  cancelLabel?: string | null;
  /** Marks the step as one that destroys something. */
  destructive?: boolean;
}
