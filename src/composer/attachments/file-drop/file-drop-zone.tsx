import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { isWeb } from "@/device/platform";
import { Upload } from "@/ui/icons";
import { transition } from "@/ui/motion";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { foreground, ThemedIcon } from "@/ui/themed-icon";
import { DropZone, DropZoneContext } from "./drop-zone";
import { useDropListeners } from "./use-drop-listeners";

interface Props {
  children: ReactNode;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** Lets files be dropped anywhere around a composer. Phones know no such thing. */
export function FileDropZone({ children, disabled = false, style }: Props) {
  const [zone] = useState(() => new DropZone());
  const view = useRef<HostInstance>(null);
  // The desktop shell tells of drops to the whole window: a workspace that is out of sight must not take them.
  const isListening = useRetainedPanelActive() && !disabled;
  useDropListeners(zone, view, isListening);
  return (
    <DropZoneContext value={zone}>
      <View ref={view} style={[styles.zone, style]}>
        {children}
        {isWeb && <FileDropBackdrop zone={zone} />}
      </View>
    </DropZoneContext>
  );
}

function FileDropBackdrop({ zone }: { zone: DropZone }) {
  const { t } = useTranslation();
  const isShown = useStore(
    zone.state,
    ({ isDragging, hasSink, isSuppressed }) => isDragging && hasSink && !isSuppressed,
  );
  return (
    <View aria-hidden={!isShown} pointerEvents="none" style={[styles.backdrop, isShown && styles.shown]}>
      <View style={styles.veil} />
      <View style={styles.invitation}>
        <ThemedIcon icon={Upload} size={32} color={foreground} />
        <Text style={styles.text}>{t("composer.attachments.dropFilesHere")}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  zone: { position: "relative" },
  backdrop: {
    position: "absolute",
    inset: 0,
    zIndex: 1000,
    alignItems: "center",
    justifyContent: "center",
    opacity: 0,
    _web: { transition: transition("opacity", "quick") },
  },
  shown: { opacity: 1 },
  veil: { position: "absolute", inset: 0, backgroundColor: colors.surface0, opacity: 0.7 },
  // The conversation still shows through around it.
  invitation: {
    alignItems: "center",
    gap: spacing[2],
    paddingVertical: spacing[6],
    paddingHorizontal: spacing[8],
    borderWidth: borderWidth[1],
    borderColor: colors.borderAccent,
    borderRadius: borderRadius["2xl"],
    backgroundColor: colors.surface1,
  },
  text: { color: colors.foreground, ...text.bodyStrong },
}));
