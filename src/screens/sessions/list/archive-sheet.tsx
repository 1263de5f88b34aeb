/*
 * Draws a dialog at the bottom of the screen with one button to cancel and one to archive. The
 * connection of the host decides both the title and whether archiving is possible. The sheet keeps
 * no answer of its own: it reports through its two callbacks, and whoever renders it has to take
 * it away. It is rendered only while open, so each opening starts faded and comes into view a
 * frame later.
 */
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { Button } from "@/ui/controls/button";
import { transition } from "@/ui/motion";
import { Overlay } from "@/ui/overlays/overlay";
import { useGlobalWebOverlayLayer } from "@/ui/overlays/overlay-layers";
import { closeOnEscape } from "@/ui/overlays/overlay-stack";
import { useWebOverlayRegistration } from "@/ui/overlays/use-web-overlay-registration";

interface Props {
  /** The host of the session. */
  serverId: string;
  /**
   * Called for the archive button only. The sheet does not close itself afterwards, so the caller
   * does both.
   */
  onArchive: () => void;
  /**
   * Called by the cancel button, a press on the backdrop, Escape and the back action of the
   * overlay.
   */
  onClose: () => void;
}

/** Asks before an agent at work is archived, and says why one can't be. */
export function ArchiveSheet({ serverId, onArchive, onClose }: Props) {
  const { t } = useTranslation();
  const isOffline = !useHostRuntimeIsConnected(serverId);
  // Being offline goes before being at work: with the host away, the title gives the reason why
  // the button is disabled.
  const title = t(isOffline ? "agentList.archiveSheet.hostOffline" : "agentList.archiveSheet.runningAgent");
  // False for the first render, which draws the window at opacity 0.
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    // A frame later the opacity goes to 1. Were it 1 from the start, the web transition would have
    // nothing to move from.
    const frame = requestAnimationFrame(() => setShown(true));
    // A sheet closed before that frame must not set state any more.
    return () => cancelAnimationFrame(frame);
  }, []);

  const layer = useGlobalWebOverlayLayer("modal", true);
  const registration = useWebOverlayRegistration({ active: true, layer, onKeyDown: closeOnEscape(onClose) });
  return (
    <Overlay layer={layer} onBack={onClose}>
      <View style={[styles.window, !isShown && styles.faded]}>
        <Pressable aria-hidden tabIndex={-1} onPress={onClose} style={styles.backdrop} />
        <View ref={registration} role="alertdialog" aria-modal aria-label={title} tabIndex={-1} style={styles.panel}>
          <View style={styles.handle} />
          <Text style={styles.title}>{title}</Text>
          <View style={styles.buttons}>
            <Button style={styles.button} onPress={onClose}>
              {t("common.actions.cancel")}
            </Button>
            <Button variant="destructive" style={styles.button} disabled={isOffline} onPress={onArchive}>
              {t("agentList.archiveSheet.archive")}
            </Button>
          </View>
        </View>
      </View>
    </Overlay>
  );
}

/**
 * The bottom padding is the larger of the screen inset and spacing[6], not their sum, so the
 * buttons clear the inset without a double gap.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }, { insets }) => ({
  window: {
    flex: 1,
    justifyContent: "flex-end",
    pointerEvents: "auto",
    _web: { transition: transition("opacity", "surface") },
  },
  faded: { opacity: 0 },
  backdrop: { ...StyleSheet.absoluteFillObject, backgroundColor: "rgba(0, 0, 0, 0.35)", _web: { cursor: "default" } },
  panel: {
    gap: spacing[4],
    paddingTop: spacing[3],
    paddingHorizontal: spacing[6],
    paddingBottom: Math.max(insets.bottom, spacing[6]),
    backgroundColor: colors.surface1,
    borderTopLeftRadius: borderRadius["2xl"],
    borderTopRightRadius: borderRadius["2xl"],
    _web: { outlineWidth: 0 },
  },
  handle: {
    alignSelf: "center",
    width: 36,
    height: 4,
    borderRadius: borderRadius.full,
    backgroundColor: colors.surface3,
  },
  title: { color: colors.foreground, textAlign: "center", ...text.bodyStrong },
  buttons: { flexDirection: "row", justifyContent: "center", gap: spacing[3] },
  button: { flex: 1, maxWidth: 320 },
}));
