import type { ReactNode, RefObject } from "react";
import { View, type HostInstance, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { mergeRefs } from "../merge-refs";
import { closeOnEscape } from "../overlays/overlay-stack";
import { useWebOverlayRegistration } from "../overlays/use-web-overlay-registration";
import { useFirstMenuRow, useMenuKeyboard } from "./use-menu-keyboard";

interface Props {
  /** The overlay layer whose keys it has. */
  layer: number;
  onClose: () => void;
  /** Gets the focus back when the menu closes. */
  restoreFocusRef: RefObject<HostInstance | null>;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Lets the keyboard move through the surfaces of an open menu inside it. */
export function MenuKeyboardView({ layer, onClose, restoreFocusRef, style, children }: Props) {
  const { viewRef, onKeyDown, onPointerMove } = useMenuKeyboard();
  const closeByKey = closeOnEscape(onClose);
  const registration = useWebOverlayRegistration({
    active: true,
    layer,
    restoreFocusRef,
    onKeyDown: (event) => closeByKey(event) || onKeyDown(event),
  });
  useFirstMenuRow(viewRef);
  return (
    <View
      ref={mergeRefs(registration, viewRef)}
      tabIndex={-1}
      pointerEvents="box-none"
      onPointerMove={onPointerMove}
      style={[styles.view, style]}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ view: { _web: { outlineWidth: 0 } } });
