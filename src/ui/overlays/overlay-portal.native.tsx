import type { ReactNode } from "react";
import { Modal } from "react-native";
import { GestureHandlerRootView } from "react-native-gesture-handler";

interface Props {
  /** What the back button does. Without it the children take no part in that, and are drawn where they stand. */
  onBack?: () => void;
  children: ReactNode;
}

/** Draws its children over the whole window, outside of where they stand. */
export function OverlayPortal({ onBack, children }: Props) {
  if (!onBack) return children;
  return (
    <Modal transparent visible statusBarTranslucent navigationBarTranslucent onRequestClose={onBack}>
      <GestureHandlerRootView>{children}</GestureHandlerRootView>
    </Modal>
  );
}
