/*
 * Shows the command center's children in a bottom sheet on compact screens and in a transparent
 * modal around the panel on larger ones. Visibility stays with the caller: both shapes merely
 * report through onClose that they want to go.
 */
import { Modal } from "react-native";
import { GestureHandlerRootView } from "react-native-gesture-handler";
import { BottomSheet } from "@/ui/sheets/bottom-sheet";
import { SheetScrollKit } from "@/ui/sheets/sheet-scroll-kit";
import { SpokenWayOut } from "@/ui/overlays/spoken-way-out";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { CommandCenterFrameProps } from "./command-center-frame-props";
import { CommandCenterPanel } from "./command-center-panel";

/**
 * Kept outside the component, so each render hands the sheet the same array.
 */
const snapPoints = ["60%", "90%"];

/** A sheet on a phone, a panel on a tablet. */
export function CommandCenterFrame(props: CommandCenterFrameProps) {
  // A change of form factor swaps the component type, so React mounts the children anew and their
  // state is lost.
  return useIsCompactFormFactor() ? <CommandCenterSheet {...props} /> : <CommandCenterWindow {...props} />;
}

function CommandCenterSheet({ visible, onClose, children }: CommandCenterFrameProps) {
  return (
    <BottomSheet
      visible={visible}
      onClose={onClose}
      snapPoints={snapPoints}
      keyboardBehavior="extend"
      keyboardBlurBehavior="restore"
    >
      <SheetScrollKit>{children}</SheetScrollKit>
      <SpokenWayOut onClose={onClose} />
    </BottomSheet>
  );
}

/**
 * On Android a modal has a view tree of its own, outside the app's gesture root, so gestures in it
 * need another root.
 */
function CommandCenterWindow({ visible, onClose, children }: CommandCenterFrameProps) {
  return (
    <Modal transparent visible={visible} animationType="fade" onRequestClose={onClose}>
      <GestureHandlerRootView>
        <CommandCenterPanel onClose={onClose}>{children}</CommandCenterPanel>
      </GestureHandlerRootView>
    </Modal>
  );
}
