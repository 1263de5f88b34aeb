import { Modal } from "react-native";
import { GestureHandlerRootView } from "react-native-gesture-handler";
import { IsolatedBottomSheetModal } from "@/ui/sheets/isolated-bottom-sheet-modal";
import { SheetBackdrop, SheetBackground, SheetHandle } from "@/ui/sheets/sheet-look";
import { SheetScrollKit } from "@/ui/sheets/sheet-scroll-kit";
import { useIsolatedBottomSheetVisibility } from "@/ui/sheets/use-isolated-bottom-sheet-visibility";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { CommandCenterFrameProps } from "./command-center-frame-props";
import { CommandCenterPanel } from "./command-center-panel";

const snapPoints = ["60%", "90%"];

/** A sheet on a phone, a panel on a tablet. */
export function CommandCenterFrame(props: CommandCenterFrameProps) {
  return useIsCompactFormFactor() ? <CommandCenterSheet {...props} /> : <CommandCenterWindow {...props} />;
}

function CommandCenterSheet({ visible, onClose, children }: CommandCenterFrameProps) {
  const { sheetRef, handleSheetChange, handleSheetDismiss } = useIsolatedBottomSheetVisibility({ visible, onClose });
  return (
    <IsolatedBottomSheetModal
      ref={sheetRef}
      snapPoints={snapPoints}
      index={0}
      enableDynamicSizing={false}
      enablePanDownToClose
      onChange={handleSheetChange}
      onDismiss={handleSheetDismiss}
      backdropComponent={SheetBackdrop}
      backgroundComponent={SheetBackground}
      handleComponent={SheetHandle}
      keyboardBehavior="extend"
      keyboardBlurBehavior="restore"
    >
      <SheetScrollKit>{children}</SheetScrollKit>
    </IsolatedBottomSheetModal>
  );
}

function CommandCenterWindow({ visible, onClose, children }: CommandCenterFrameProps) {
  return (
    <Modal transparent visible={visible} animationType="fade" onRequestClose={onClose}>
      <GestureHandlerRootView>
        <CommandCenterPanel onClose={onClose}>{children}</CommandCenterPanel>
      </GestureHandlerRootView>
    </Modal>
  );
}
