import type { ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { OverlayLayerProvider } from "./overlay-layers";
import { OverlayPortal } from "./overlay-portal";

interface Props {
  /** From useOverlayLayer or useGlobalWebOverlayLayer. */
  layer: number;
  /** What the back button does. */
  onBack?: () => void;
  children: ReactNode;
}

/** Covers the window with its children, above all that has a lower layer. Touches beside them pass through. */
export function Overlay({ layer, onBack, children }: Props) {
  return (
    <OverlayPortal onBack={onBack}>
      <OverlayLayerProvider layer={layer}>
        <View
          {...keptInside}
          collapsable={false}
          pointerEvents="box-none"
          style={[styles.overlay, inlineDynamicStyle({ zIndex: layer })]}
        >
          {children}
        </View>
      </OverlayLayerProvider>
    </OverlayPortal>
  );
}

const stop = (event: { stopPropagation: () => void }) => event.stopPropagation();
/** React passes a page's events on to where the overlay was opened, which may be a row that can be pressed itself. */
const keptInside = isWeb ? { onClick: stop, onContextMenu: stop } : {};

const styles = StyleSheet.create({
  overlay: { position: "absolute", top: 0, right: 0, bottom: 0, left: 0 },
});
