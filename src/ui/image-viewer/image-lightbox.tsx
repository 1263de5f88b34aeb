/*
 * Lays a modal dialog with one image over the window, or a failure text where there is no image to
 * show. Escape, the back action, the backdrop, the close button and a press beside the picture all
 * lead to the same onClose. The one piece of state is the address that failed; everything else
 * follows from the props on each render.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { StyleSheet } from "react-native-unistyles";
import { AfterAMoment } from "../after-a-moment";
import { IconButton } from "../controls/icon-button";
import { unlessSecondPress } from "../controls/unless-second-press";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { X } from "../icons";
import { Overlay } from "../overlays/overlay";
import { useGlobalWebOverlayLayer } from "../overlays/overlay-layers";
import { closeOnEscape } from "../overlays/overlay-stack";
import { useWebOverlayRegistration } from "../overlays/use-web-overlay-registration";
import { WindowChromeRootRegion } from "../window-regions/window-chrome-region";
import { WindowChromeSafeArea } from "../window-regions/window-chrome-safe-area";
import type { Size } from "./viewport-geometry";
import { ZoomableImage } from "./zoomable-image";

interface Props {
  /** Undefined until it is known, or where there is none. */
  uri: string | undefined;
  contentSize?: Size | undefined;
  onClose: () => void;
}

/**
 * Stands outside the component, so every render passes on the same object.
 */
const fit = { padding: 16, maxWidth: 960, maxHeight: 640 };

/** One image over the whole window. */
export function ImageLightbox({ uri, contentSize, onClose }: Props) {
  const { t } = useTranslation();
  const { top, bottom, left, right } = useSafeAreaInsets();
  // Keeps the address and not a mere flag: another uri no longer equals it and is tried at once,
  // with nothing to reset.
  const [failedUri, setFailedUri] = useState<string>();
  const layer = useGlobalWebOverlayLayer("modal", true);
  const registration = useWebOverlayRegistration({ active: true, layer, onKeyDown: closeOnEscape(onClose) });
  const insets = { paddingTop: top, paddingBottom: bottom, paddingLeft: left, paddingRight: right };
  // An address that failed shows the failure text directly. A missing one may still arrive, so its
  // text goes through AfterAMoment.
  const isShown = uri !== undefined && uri !== failedUri;
  const failure = (
    <Text role="alert" style={styles.failure}>
      {t("message.attachments.imageLoadFailed")}
    </Text>
  );
  // Shared by both cases below: an action of the zoomable image, or a button of its own when there
  // is no image, so the dialog can be closed either way.
  const close = { icon: X, label: t("message.attachments.closeImage"), onPress: onClose };
  // The content lies over the backdrop with pointerEvents "box-none": it takes no presses itself,
  // so those that miss its children reach the backdrop. The key gives each address a fresh
  // ZoomableImage, so no component state of one picture carries over to the next.
  return (
    <Overlay layer={layer} onBack={onClose}>
      <WindowChromeRootRegion corners="both">
        <View
          ref={registration}
          role="dialog"
          aria-modal
          aria-label={t("composer.attachments.openImage")}
          tabIndex={-1}
          style={styles.window}
        >
          <Pressable
            role="button"
            aria-label={t("message.attachments.dismissImage")}
            // For a keyboard there is a button of its own.
            tabIndex={-1}
            // Some click twice to open a picture.
            onPress={unlessSecondPress(onClose)}
            style={styles.backdrop}
          />
          <View pointerEvents="box-none" style={[styles.content, inlineDynamicStyle(insets)]}>
            <WindowChromeSafeArea placement="below" />
            {isShown ? (
              <ZoomableImage
                key={uri}
                uri={uri}
                contentSize={contentSize}
                accessibilityLabel={t("composer.attachments.openImage")}
                actions={[close]}
                fit={fit}
                onError={() => setFailedUri(uri)}
                onPressOutsideContent={onClose}
                style={styles.image}
              />
            ) : (
              <View pointerEvents="box-none" style={styles.empty}>
                {uri ? failure : <AfterAMoment>{failure}</AfterAMoment>}
                <IconButton {...close} size="small" compact style={styles.close} />
              </View>
            )}
          </View>
        </View>
      </WindowChromeRootRegion>
    </Overlay>
  );
}

/**
 * The dialog can take focus from code through its tabIndex of -1, and the outline width of 0 keeps
 * the browser from drawing a ring around the window.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  window: { flex: 1, pointerEvents: "auto", _web: { outlineWidth: 0 } },
  backdrop: { ...StyleSheet.absoluteFillObject, backgroundColor: "rgba(0,0,0,0.9)" },
  content: { flex: 1, alignItems: "center", justifyContent: "center" },
  image: { width: "100%", alignSelf: "center" },
  empty: { flex: 1, alignSelf: "stretch", alignItems: "center", justifyContent: "center" },
  // Where it stands beside a picture.
  close: { position: "absolute", top: spacing[2], right: spacing[2], backgroundColor: colors.surface2 },
  failure: { color: colors.foregroundMuted, ...text.body },
}));
