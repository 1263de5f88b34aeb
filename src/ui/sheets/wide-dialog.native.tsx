/*
 * Shows the dialog's card in the platform's modal and reports once for each opening that it has
 * gone. The modal's own `onDismiss` and a timer both lead to `report`, and a shared ref lets only
 * the first through.
 */
import { useEffect, useEffectEvent, useRef } from "react";
import { Modal } from "react-native";
import { GestureHandlerRootView } from "react-native-gesture-handler";
import type { AdaptiveModalSheetProps } from "./adaptive-modal-sheet-props";
import { DialogCard } from "./dialog-card";

export function WideDialog(props: AdaptiveModalSheetProps) {
  const { visible, onClose, onDismiss } = props;
  // True from the start for a dialog mounted hidden, which has no closing to report.
  const isReported = useRef(!visible);

  const report = () => {
    if (isReported.current) return;
    isReported.current = true;
    onDismiss?.();
  };
  const reportLate = useEffectEvent(report);
  // Not every platform tells that a modal has gone.
  useEffect(() => {
    if (visible) {
      isReported.current = false;
      return;
    }
    // Showing the dialog again before this fires cancels it.
    const timer = setTimeout(() => reportLate(), 0);
    return () => clearTimeout(timer);
  }, [visible]);

  return (
    <Modal
      transparent
      visible={visible}
      animationType="fade"
      hardwareAccelerated
      onRequestClose={onClose}
      onDismiss={report}
    >
      <GestureHandlerRootView>
        <DialogCard {...props} />
      </GestureHandlerRootView>
    </Modal>
  );
}
