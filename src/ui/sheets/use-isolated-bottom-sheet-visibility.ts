import { useEffect, useState } from "react";
import { useStableEvent } from "../use-stable-event";
import { createBottomSheetVisibilityTracker } from "./bottom-sheet-visibility";
import { systemBackPress } from "./system-back-press";

interface Options {
  visible: boolean;
  isEnabled?: boolean;
  /** False: the back button does nothing. */
  isClosable?: boolean;
  /** The user closed the sheet: answer by setting `visible` to false. */
  onClose: () => void;
}

/** Shows and hides an IsolatedBottomSheetModal by a flag: hand it the three results. */
export function useIsolatedBottomSheetVisibility({ visible, isEnabled, isClosable = true, onClose }: Options) {
  const notifyClose = useStableEvent(onClose);
  const isLocked = useStableEvent(() => !isClosable);
  const [tracker] = useState(() =>
    createBottomSheetVisibilityTracker({
      onClose: notifyClose,
      backPress: systemBackPress && {
        subscribe: (close) => systemBackPress!.subscribe(() => isLocked() || close()),
      },
    }),
  );
  useEffect(() => tracker.syncDesired({ visible, isEnabled }), [tracker, visible, isEnabled]);
  return {
    sheetRef: tracker.attachController,
    handleSheetChange: tracker.handleSheetIndexChange,
    handleSheetDismiss: tracker.handleSheetDismiss,
  };
}
