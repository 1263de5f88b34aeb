import type { ReactNode } from "react";
import { Pressable, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Overlay } from "./overlay";
import { useGlobalWebOverlayLayer } from "./overlay-layers";
import type { OverlayKeyEvent } from "./overlay-stack";
import { SpokenWayOut } from "./spoken-way-out";
import { useWebOverlayRegistration } from "./use-web-overlay-registration";

interface Props {
  /** As screen readers say it. */
  label: string;
  onClose: () => void;
  /** For a phone's own key, where that is not the end. */
  onBack?: () => void;
  /** Answers whether it has a use for the key. */
  onKeyDown: (event: OverlayKeyEvent) => boolean;
  children: ReactNode;
}

/** A dialog that is worked from one field: near the top, so that its list may grow and shrink without moving it. */
export function TopPanel({ label, onClose, onBack = onClose, onKeyDown, children }: Props) {
  const layer = useGlobalWebOverlayLayer("modal", true);
  const registration = useWebOverlayRegistration({ active: true, layer, onKeyDown });
  return (
    <Overlay layer={layer} onBack={onBack}>
      <View style={styles.window}>
        <Pressable aria-hidden tabIndex={-1} onPress={onClose} style={styles.backdrop} />
        <View ref={registration} role="dialog" aria-modal aria-label={label} tabIndex={-1} style={styles.panel}>
          {children}
          <SpokenWayOut onClose={onClose} />
        </View>
      </View>
    </Overlay>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors }, { insets }) => ({
  window: {
    flex: 1,
    alignItems: "center",
    paddingTop: { xs: insets.top + 24, md: "10%" },
    pointerEvents: "auto",
  },
  backdrop: { ...StyleSheet.absoluteFillObject, backgroundColor: colors.backdrop, _web: { cursor: "default" } },
  panel: {
    width: 640,
    maxWidth: "92%",
    maxHeight: "80%",
    overflow: "hidden",
    backgroundColor: colors.surface0,
    borderRadius: borderRadius.lg,
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    _web: { outlineWidth: 0 },
  },
}));
