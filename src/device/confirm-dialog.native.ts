import { Alert } from "react-native";
import type { ConfirmDialogOptions } from "./confirm-dialog-options";

/** Asks before a step that cannot be taken back. False when the question is put away without an answer. */
export function confirmDialog({
  title,
  message,
  confirmLabel,
  cancelLabel,
  destructive,
}: ConfirmDialogOptions): Promise<boolean> {
  return new Promise((resolve) => {
    const answer = (isYes: boolean) => () => resolve(isYes);
    const style = destructive ? "destructive" : "default";
    Alert.alert(
      title,
      message,
      [
        { text: cancelLabel ?? "Cancel", style: "cancel", onPress: answer(false) },
        { text: confirmLabel ?? "Confirm", style, onPress: answer(true) },
      ],
      { cancelable: true, onDismiss: answer(false) },
    );
  });
}
