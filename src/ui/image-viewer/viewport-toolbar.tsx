/*
 * Draws a row of small buttons over a corner of the viewport: three for zooming, then those of the
 * caller. It keeps no scale of its own: the buttons call back, and the scale that comes in through
 * the props decides which of them are disabled. Being memoized, it draws anew only when a prop or
 * the translation changes.
 */
import { memo, type ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { IconButton } from "../controls/icon-button";
import { Maximize, ZoomIn, ZoomOut } from "../icons";
import type { ScaleLimits } from "./viewport-geometry";

export interface ViewportToolbarAction {
  icon: ComponentProps<typeof IconButton>["icon"];
  /** Unique in the toolbar. */
  label: string;
  onPress: () => void;
}

interface Props extends ScaleLimits {
  actions: readonly ViewportToolbarAction[];
  scale: number;
  onZoomIn: () => void;
  onZoomOut: () => void;
  onReset: () => void;
}

/** In the upper right corner of a viewport: how to zoom without a gesture, and what else there is to do. */
export const ViewportToolbar = memo((toolbar: Props) => {
  const { t } = useTranslation();
  const { actions, scale, minScale, maxScale, onZoomIn, onZoomOut, onReset } = toolbar;
  // At scale 1 fitted content is no larger than its viewport and therefore lies in the middle, so
  // there is nothing to reset. An action's label must also differ from these three, because labels
  // serve as keys below.
  const buttons = [
    { icon: ZoomIn, label: t("message.diagram.zoomIn"), onPress: onZoomIn, disabled: scale >= maxScale },
    { icon: ZoomOut, label: t("message.diagram.zoomOut"), onPress: onZoomOut, disabled: scale <= minScale },
    { icon: Maximize, label: t("message.diagram.resetZoom"), onPress: onReset, disabled: scale === 1 },
    ...actions.map(({ icon, label, onPress }) => ({ icon, label, onPress, disabled: false })),
  ];
  // With "box-none" the row itself takes no touches, so gestures in the gaps between the buttons
  // reach the canvas beneath.
  return (
    <View pointerEvents="box-none" style={styles.toolbar}>
      {buttons.map((button) => (
        <IconButton key={button.label} {...button} size="small" compact style={styles.button} />
      ))}
    </View>
  );
});

const styles = StyleSheet.create(({ colors, spacing }) => ({
  toolbar: { position: "absolute", top: spacing[2], right: spacing[2], flexDirection: "row", gap: spacing[1] },
  button: { backgroundColor: colors.surface2 },
}));
