/** The kit's sheet, which is told what to do and closes by itself when the user drags it down. */
export interface SheetController {
  present: () => void;
  dismiss: () => void;
}

/** Offers presses of the system's back button; the handler answers true when it took the press. */
export interface BackPressSource {
  subscribe: (handler: () => boolean) => () => void;
}

export interface BottomSheetVisibilityTracker {
  attachController: (controller: SheetController | null) => void;
  /** What the owner wishes. While `isEnabled` is false the wishes are only remembered. */
  syncDesired: (desired: { visible: boolean; isEnabled?: boolean }) => void;
  /** -1: closed; from 0 on: one of the sheet's heights. */
  handleSheetIndexChange: (index: number) => void;
  handleSheetDismiss: () => void;
}

type Phase = "closed" | "presenting" | "presented" | "dismissing";

/**
 * Keeps a sheet that is commanded in step with an owner that only says whether it should be visible. The owner hears
 * `onClose` once for each showing that the user ends, and has to answer by wishing the sheet away. While the sheet is
 * fully up, the back button is its own.
 */
export function createBottomSheetVisibilityTracker({
  onClose,
  backPress,
}: {
  onClose: () => void;
  backPress?: BackPressSource;
}): BottomSheetVisibilityTracker {
  let controller: SheetController | null = null;
  let isWanted = false;
  let isEnabled: boolean | undefined;
  let phase: Phase = "closed";
  let isCloseNotified = false;
  let releaseBackPress: (() => void) | null = null;

  function syncBackPress(): void {
    const isUp = phase === "presented" && controller !== null;
    if (isUp && !releaseBackPress) {
      releaseBackPress =
        backPress?.subscribe(() => {
          dismiss();
          return true;
        }) ?? null;
    } else if (!isUp && releaseBackPress) {
      releaseBackPress();
      releaseBackPress = null;
    }
  }

  function enter(next: Phase): void {
    phase = next;
    syncBackPress();
  }

  function settleClosed(): void {
    enter("closed");
    isCloseNotified = false;
  }

  function present(): void {
    if (!controller || phase !== "closed") return;
    isCloseNotified = false;
    enter("presenting");
    controller.present();
  }

  function dismiss(): void {
    if (!controller || phase === "closed" || phase === "dismissing") return;
    enter("dismissing");
    controller.dismiss();
  }

  return {
    attachController(next) {
      controller = next;
      syncBackPress();
      if (next && isWanted && isEnabled !== false) present();
    },
    syncDesired(desired) {
      isWanted = desired.visible;
      isEnabled = desired.isEnabled;
      if (isEnabled === false) return;
      if (isWanted) present();
      else if (phase === "dismissing") settleClosed();
      else dismiss();
    },
    handleSheetIndexChange(index) {
      if (index === -1) {
        if (phase === "presenting" || phase === "presented") enter("dismissing");
      } else if (phase === "presenting" || phase === "dismissing") enter("presented");
    },
    handleSheetDismiss() {
      if (!isWanted) return settleClosed();
      enter("dismissing");
      if (isCloseNotified) return;
      isCloseNotified = true;
      onClose();
    },
  };
}
