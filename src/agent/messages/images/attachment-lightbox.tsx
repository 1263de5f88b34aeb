/*
 * Shows one image in a dialog over the whole window while it is given a source, and nothing
 * otherwise. The parent owns the open state: the back action, Escape, the backdrop and the close
 * button all just call its handler, and the dialog goes once the source is null. Only a failed
 * load is remembered here, and it replaces the image with a message.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Image, Pressable, Text, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { StyleSheet } from "react-native-unistyles";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { X } from "@/ui/icons";
import { Overlay } from "@/ui/overlays/overlay";
import { useGlobalWebOverlayLayer } from "@/ui/overlays/overlay-layers";
import { closeOnEscape } from "@/ui/overlays/overlay-stack";
import { useWebOverlayRegistration } from "@/ui/overlays/use-web-overlay-registration";
import { foreground, ThemedIcon } from "@/ui/themed-icon";

interface Props {
  /** Null while it is closed. */
  source: { uri: string } | null;
  onClose: () => void;
}

/** One image over the whole window. */
export function AttachmentLightbox({ source, onClose }: Props) {
  // The key mounts the dialog anew for another address, so a failure of the former image does not
  // stick to the next one.
  return source && <OpenLightbox key={source.uri} uri={source.uri} onClose={onClose} />;
}

function OpenLightbox({ uri, onClose }: { uri: string; onClose: () => void }) {
  const { t } = useTranslation();
  const { top, bottom, left, right } = useSafeAreaInsets();
  const [hasFailed, setFailed] = useState(false);
  const layer = useGlobalWebOverlayLayer("modal", true);
  // The same layer goes to the registration and to the overlay below, so key handling and drawing
  // agree on where the dialog stands.
  const registration = useWebOverlayRegistration({ active: true, layer, onKeyDown: closeOnEscape(onClose) });
  // These pad the content and not the window, so the backdrop still reaches the screen's edges.
  const insets = { paddingTop: top, paddingBottom: bottom, paddingLeft: left, paddingRight: right };
  return (
    <Overlay layer={layer} onBack={onClose}>
      <View
        ref={registration}
        role="dialog"
        aria-modal
        aria-label={t("composer.attachments.openImage")}
        tabIndex={-1}
        style={styles.window}
      >
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={t("message.attachments.dismissImage")}
          onPress={onClose}
          style={styles.backdrop}
        />
        <View style={[styles.content, inlineDynamicStyle(insets)]}>
          {hasFailed ? (
            <Text style={styles.failure}>{t("message.attachments.imageLoadFailed")}</Text>
          ) : (
            <Image source={{ uri }} resizeMode="contain" onError={() => setFailed(true)} style={styles.image} />
          )}
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={t("message.attachments.closeImage")}
            hitSlop={12}
            onPress={onClose}
            style={styles.close}
          >
            <ThemedIcon icon={X} size={20} color={foreground} />
          </Pressable>
        </View>
      </View>
    </Overlay>
  );
}

/**
 * The content box and the image take no presses themselves, so a press on or beside the picture
 * reaches the backdrop beneath and closes the dialog. The close button still takes its own.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  window: { flex: 1, pointerEvents: "auto", _web: { outlineWidth: 0 } },
  backdrop: { ...StyleSheet.absoluteFillObject, backgroundColor: "rgba(0,0,0,0.9)" },
  content: { flex: 1, alignItems: "center", justifyContent: "center", pointerEvents: "box-none" },
  image: { width: "90%", height: "90%", maxWidth: 1200, pointerEvents: "none" },
  failure: { color: colors.foregroundMuted, ...text.body },
  close: {
    position: "absolute",
    top: spacing[4],
    right: spacing[4],
    padding: spacing[2],
    borderRadius: borderRadius.lg,
    backgroundColor: colors.surface2,
  },
}));
