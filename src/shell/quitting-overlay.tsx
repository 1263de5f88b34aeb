/*
 * Waits for the desktop shell to say that it quits, and then lays a notice with a spinner over the
 * window. Outside the desktop shell it subscribes to nothing and stays empty. The state goes one
 * way: once the event has come, the cover remains until the component goes.
 */
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { followDesktopEvent } from "@/device/desktop-events";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { OVERLAY_Z } from "@/ui/overlays/overlay-layers";
import { OverlayPortal } from "@/ui/overlays/overlay-portal";

/** Covers the window from the moment on in which the desktop shell quits: what is pressed then would be lost. */
export function QuittingOverlay() {
  const { t } = useTranslation();
  const [isQuitting, setQuitting] = useState(false);
  useEffect(() => {
    if (!isDesktopShellRuntime()) return;
    // What this returns serves as the effect's cleanup, so the subscription ends with the
    // component.
    return followDesktopEvent("quitting", () => setQuitting(true));
  }, []);
  // Nothing is rendered before the event, so the cover can't catch presses while the app is in
  // use.
  if (!isQuitting) return null;
  return (
    <OverlayPortal>
      <View role="alert" style={styles.cover}>
        <ActivityIndicator aria-hidden size="large" uniProps={({ colors }) => ({ color: colors.foregroundMuted })} />
        <Text style={styles.title}>{t("desktop.quitting.title")}</Text>
        <Text style={styles.detail}>{t("desktop.quitting.detail")}</Text>
      </View>
    </OverlayPortal>
  );
}

/**
 * The cover fills its parent with the app's opaque surface colour and takes the presses itself
 * through `pointerEvents`. One step above the toasts, it also hides a message that is showing when
 * the shell quits.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  cover: {
    ...StyleSheet.absoluteFillObject,
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[3],
    padding: spacing[6],
    backgroundColor: colors.surface0,
    zIndex: OVERLAY_Z.toast + 1,
    pointerEvents: "auto",
  },
  title: { color: colors.foreground, ...text.body },
  detail: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));
