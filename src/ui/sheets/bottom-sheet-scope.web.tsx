import { useBottomSheet } from "@gorhom/bottom-sheet";
import { use, type ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { OverlayLayerContext } from "../overlays/overlay-layers";
import { useWebOverlayRegistration } from "../overlays/use-web-overlay-registration";

/** Gives a sheet's content the keyboard: Escape closes the sheet, the focus comes in, stays, and goes back. */
export function BottomSheetScope({ label, children }: { label?: string; children: ReactNode }) {
  const { close } = useBottomSheet();
  const registration = useWebOverlayRegistration({
    active: true,
    layer: use(OverlayLayerContext),
    onKeyDown: (event) => {
      if (event.key !== "Escape") return false;
      event.preventDefault();
      event.stopPropagation();
      close();
      return true;
    },
  });
  return (
    <View ref={registration} role="dialog" aria-modal aria-label={label} tabIndex={-1} style={styles.scope}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  scope: { flex: 1, minHeight: 0, _web: { outlineWidth: 0 } },
});
