import { use, useEffect, useRef, type ReactNode } from "react";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { domElement } from "../dom-element";
import { mergeRefs } from "../merge-refs";
import { OverlayLayerContext } from "../overlays/overlay-layers";
import { closeOnEscape } from "../overlays/overlay-stack";
import { useWebOverlayRegistration } from "../overlays/use-web-overlay-registration";
import { useRoomForTyping } from "./use-room-for-typing.web";

interface Props {
  label?: string;
  onClose: () => void;
  children: ReactNode;
}

/** Gives a sheet's content the keyboard: Escape closes the sheet, the focus comes in, stays, and goes back. */
export function BottomSheetScope({ label, onClose, children }: Props) {
  const view = useRef<HostInstance>(null);
  const registration = useWebOverlayRegistration({
    active: true,
    layer: use(OverlayLayerContext),
    onKeyDown: closeOnEscape(onClose),
  });

  // A field that takes the focus while the sheet is still below the window makes the browser scroll the whole stage.
  useEffect(() => {
    const keepStage = ({ target }: Event) => {
      const element = domElement(view.current);
      if (target instanceof Element && target !== element && target.contains(element)) target.scrollTop = 0;
    };
    document.addEventListener("scroll", keepStage, true);
    return () => document.removeEventListener("scroll", keepStage, true);
  }, []);

  useRoomForTyping(view);
  return (
    <View
      ref={mergeRefs(registration, view)}
      role="dialog"
      aria-modal
      aria-label={label}
      tabIndex={-1}
      style={styles.scope}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  scope: { flex: 1, minHeight: 0, _web: { outlineWidth: 0 } },
});
