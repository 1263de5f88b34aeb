import type { ReactNode, RefObject } from "react";
import type { HostInstance } from "react-native";
import { Overlay } from "../overlays/overlay";
import { useOverlayLayer } from "../overlays/overlay-layers";
import { MenuKeyboardView } from "./menu-keyboard-view";

interface Props {
  visible: boolean;
  onClose: () => void;
  /** Gets the focus back when the menu closes. */
  restoreFocusRef: RefObject<HostInstance | null>;
  children: ReactNode;
}

/** Holds an open menu's surfaces, above whatever the menu stands in. */
export function MenuOverlay({ visible, onClose, restoreFocusRef, children }: Props) {
  const layer = useOverlayLayer("floating");
  if (!visible) return null;
  return (
    <Overlay layer={layer} onBack={onClose}>
      <MenuKeyboardView layer={layer} onClose={onClose} restoreFocusRef={restoreFocusRef} style={window}>
        {children}
      </MenuKeyboardView>
    </Overlay>
  );
}

const window = { flex: 1 };
