import { IsolatedBottomSheetModal, type IsolatedBottomSheetModalProps } from "./isolated-bottom-sheet-modal";
import { LockedBackdrop, SheetBackdrop, SheetBackground, SheetHandle } from "./sheet-look";
import { useIsolatedBottomSheetVisibility } from "./use-isolated-bottom-sheet-visibility";

interface Props extends Omit<IsolatedBottomSheetModalProps, "ref" | "onChange" | "enablePanDownToClose"> {
  visible: boolean;
  /** False while nothing that the user does may close it. */
  isClosable?: boolean;
  /** The user closed it: answer by setting `visible` to false. */
  onClose: () => void;
}

/** A sheet from below, as they all look. It opens at the first height. */
export function BottomSheet({ visible, isClosable = true, onClose, onDismiss, ...sheet }: Props) {
  const { sheetRef, handleSheetChange, handleSheetDismiss } = useIsolatedBottomSheetVisibility({
    visible,
    isClosable,
    onClose,
  });
  return (
    <IsolatedBottomSheetModal
      index={0}
      enableDynamicSizing={false}
      backdropComponent={isClosable ? SheetBackdrop : LockedBackdrop}
      backgroundComponent={SheetBackground}
      handleComponent={SheetHandle}
      {...sheet}
      ref={sheetRef}
      enablePanDownToClose={isClosable}
      onChange={handleSheetChange}
      onDismiss={() => {
        handleSheetDismiss();
        onDismiss?.();
      }}
    />
  );
}
