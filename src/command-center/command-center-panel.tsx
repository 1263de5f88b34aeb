/*
 * Lays a backdrop over the whole window and a dialog on top of it, which holds the children and a
 * spoken way out. It keeps no state: the frame around it supplies the ref, the mouse handler and
 * what closing does.
 */
import type { ReactNode, Ref } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SpokenWayOut } from "@/ui/overlays/spoken-way-out";

interface Props {
  panelRef?: Ref<HostInstance>;
  onClose: () => void;
  /** Only a page has it. */
  onMouseDown?: (event: { target: unknown; preventDefault: () => void }) => void;
  children: ReactNode;
}

/** A panel near the top of the dimmed window: the results below the field may grow and shrink without moving it. */
export function CommandCenterPanel({ panelRef, onClose, onMouseDown, children }: Props) {
  const { t } = useTranslation();
  // Spread properties are not checked for unknown names, so a page's handler can be handed to a
  // native View.
  const mouse = { onMouseDown };
  // The backdrop is the panel's sibling, not its parent, so a press inside the panel does not
  // bubble up to it and close everything.
  return (
    <View style={styles.window}>
      <Pressable aria-hidden tabIndex={-1} onPress={onClose} style={styles.backdrop} />
      <View
        {...mouse}
        ref={panelRef}
        testID="command-center-panel"
        role="dialog"
        aria-modal
        aria-label={t("shell.commandCenter.actions")}
        tabIndex={-1}
        style={styles.panel}
      >
        {children}
        <SpokenWayOut onClose={onClose} />
      </View>
    </View>
  );
}

/**
 * The percentages win where they are smaller: in a window 500 wide the panel measures 460 instead
 * of 640.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, shadow }, { insets }) => ({
  window: { flex: 1, alignItems: "center", paddingTop: { xs: insets.top + 24, md: 72 } },
  backdrop: { ...StyleSheet.absoluteFillObject, backgroundColor: colors.backdrop, _web: { cursor: "default" } },
  panel: {
    width: 640,
    maxWidth: "92%",
    height: 560,
    maxHeight: "80%",
    overflow: "hidden",
    backgroundColor: colors.surface1,
    borderRadius: borderRadius.xl,
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    ...shadow.lg,
    _web: { outlineWidth: 0 },
  },
}));
