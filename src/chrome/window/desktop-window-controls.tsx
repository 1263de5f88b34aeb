/*
 * Draws minimize, maximize or restore, and close in the top right corner, for windows whose
 * buttons the app provides itself. The hook says whether they show, in which mode, and whether the
 * window is maximized; the mode is turned into one set of measures that all three buttons share.
 * Each button keeps only its own hover state and hands a colour function to the glyph. A press
 * goes straight to the device function it was given.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { closeDesktopWindow, minimizeDesktopWindow, toggleDesktopMaximize } from "@/device/desktop-window";
import { OverlayPortal } from "@/ui/overlays/overlay-portal";
import { foregroundMuted } from "@/ui/themed-icon";
import { useCustomDesktopWindowControls } from "@/ui/window-regions/use-window-chrome";
import {
  getDesktopWindowControlsPresentation,
  type DesktopWindowControlsPresentation,
} from "@/ui/window-regions/window-controls-presentation";
import { WindowControlGlyph, type WindowControlKind } from "./window-control-glyph";

/** The window's own buttons, on systems that leave them to the app. They stay in reach above every dialog. */
export function DesktopWindowControls() {
  const { t } = useTranslation();
  const { visible, mode, isMaximized } = useCustomDesktopWindowControls();
  // Below this line the mode is known, which the lookup of the measures needs.
  if (!visible || !mode) return null;
  const presentation = getDesktopWindowControlsPresentation(mode);
  // One word picks both the glyph and the translation key, so picture and label cannot disagree. A
  // maximized window offers "restore".
  const resize = isMaximized ? "restore" : "maximize";
  return (
    <OverlayPortal>
      <View testID="desktop-window-controls" style={[styles.controls, { height: presentation.controlHeight }]}>
        <WindowControl
          kind="minimize"
          label={t("desktop.windowControls.minimize")}
          onPress={minimizeDesktopWindow}
          presentation={presentation}
        />
        <WindowControl
          kind={resize}
          label={t(`desktop.windowControls.${resize}`)}
          onPress={toggleDesktopMaximize}
          presentation={presentation}
        />
        <WindowControl
          kind="close"
          label={t("desktop.windowControls.close")}
          onPress={closeDesktopWindow}
          presentation={presentation}
        />
      </View>
    </OverlayPortal>
  );
}

interface WindowControlProps {
  kind: WindowControlKind;
  label: string;
  onPress: () => void;
  presentation: DesktopWindowControlsPresentation;
}

function WindowControl({ kind, label, onPress, presentation }: WindowControlProps) {
  const { controlWidth, glyphSize, glyphStrokeWidth, hoverShape } = presentation;
  // Hover is kept in state because Pressable's render function is given the press here, while
  // hovering arrives through its two callbacks.
  const [isHovered, setIsHovered] = useState(false);
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      onHoverIn={() => setIsHovered(true)}
      onHoverOut={() => setIsHovered(false)}
      style={[styles.control, { width: controlWidth }]}
    >
      {({ pressed }) => {
        // A press lights the button too, so a finger, which may never hover, also gets an answer.
        const isLit = isHovered || pressed;
        // Close alone turns red, and its glyph turns white with it; the other kinds keep the muted
        // colour on the highlight.
        const isRed = isLit && kind === "close";
        return (
          <View
            style={[
              styles.surface,
              hoverShape === "circle" ? styles.circle : styles.whole,
              isLit && (isRed ? styles.red : styles.lit),
            ]}
          >
            <WindowControlGlyph
              kind={kind}
              size={glyphSize}
              strokeWidth={glyphStrokeWidth}
              color={isRed ? () => "#ffffff" : foregroundMuted}
            />
          </View>
        );
      }}
    </Pressable>
  );
}

/**
 * The row refuses window dragging, since the shell would otherwise take presses on a drag area
 * beneath it as moves of the window. A circle has a fixed 24 px and is centred in the control,
 * while the other shape fills the control to its edges.
 */
const styles = StyleSheet.create(({ colors }) => ({
  controls: {
    position: "absolute",
    top: 0,
    right: 0,
    zIndex: 3000,
    flexDirection: "row",
    pointerEvents: "auto",
    _web: { WebkitAppRegion: "no-drag" },
  },
  control: { height: "100%", alignItems: "center", justifyContent: "center" },
  surface: { alignItems: "center", justifyContent: "center" },
  circle: { width: 24, height: 24, borderRadius: 12 },
  whole: { width: "100%", height: "100%" },
  lit: { backgroundColor: colors.interactionHighlight },
  red: { backgroundColor: "rgba(232, 17, 35, 0.9)" },
}));
