/*
 * Draws one image of a message according to the state its loading hook reports: a box with the
 * reason when it failed, a box with a spinner while there is no address, and otherwise the
 * picture. The picture is mounted while it still loads, since its own load and error events go
 * back to the hook. Once loaded, it opens in the lightbox when pressed, unless it stands in a
 * link.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Image, Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AttachmentLightbox } from "@/composer/pills/attachment-lightbox";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { getAssistantImageMetadata, MIN_IMAGE_HEIGHT } from "./image-metadata";
import { useAssistantImage, type AssistantImageRequest } from "./use-assistant-image";

interface Props extends AssistantImageRequest {
  alt?: string;
  /** Something stands before it in its paragraph. */
  hasLeadingContent: boolean;
  /** It stands in a link: a press follows that, and does not open the image. */
  isLinked?: boolean;
}

/**
 * What remains in the request goes unchanged to both the hook and the size lookup, so the two
 * speak of the same image.
 */
export function AssistantMarkdownImage({ alt, hasLeadingContent, isLinked = false, ...request }: Props) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const image = useAssistantImage(request);
  const frame = [styles.frame, hasLeadingContent && styles.below];
  if (image.status === "failed")
    return (
      <View style={[frame, styles.box]}>
        <Text style={styles.failure}>{image.message}</Text>
      </View>
    );
  const { binding, aspectRatio } = image;
  if (!binding)
    return (
      <View style={[frame, styles.box]}>
        <Spinner />
      </View>
    );
  const { uri, onRef, onLoad, onError } = binding;
  // A small picture is not blown up.
  const maxWidth = getAssistantImageMetadata(request)?.width;
  // The picture is laid out absolutely and gives its parent no height, so the height must come
  // from here. An image of 640 by 160 has the ratio 4: in a column 400 wide it is 100 high, and it
  // never grows wider than 640. While the ratio is unknown, a fixed height keeps the room.
  const surface = [
    styles.surface,
    inlineDynamicStyle(aspectRatio ? { aspectRatio, maxWidth } : { height: MIN_IMAGE_HEIGHT }),
  ];
  const picture = (
    <>
      <View role="img" aria-label={alt} style={StyleSheet.absoluteFillObject}>
        <Image
          ref={onRef}
          source={{ uri }}
          resizeMode="contain"
          onLoad={onLoad}
          onError={onError}
          style={StyleSheet.absoluteFillObject}
        />
      </View>
      {image.status === "loading" && (
        <View style={styles.loading}>
          <Spinner />
        </View>
      )}
    </>
  );
  // The minimum height applies only while loading, so a flat picture can end up lower. In a link
  // the surface is a plain view and leaves the press to the link. The lightbox needs only the
  // proportions, so a ratio of 4 is passed as 4 by 1.
  return (
    <View style={[frame, image.status === "loading" && styles.unmeasured]}>
      {isLinked ? (
        <View style={surface}>{picture}</View>
      ) : (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={t("composer.attachments.openImage")}
          disabled={image.status !== "loaded"}
          onPress={() => setOpen(true)}
          style={surface}
        >
          {picture}
        </Pressable>
      )}
      <AttachmentLightbox
        source={
          isOpen ? { type: "uri", uri, contentSize: aspectRatio ? { width: aspectRatio, height: 1 } : undefined } : null
        }
        onClose={() => setOpen(false)}
      />
    </View>
  );
}

function Spinner() {
  return <ActivityIndicator size="small" uniProps={({ colors }) => ({ color: colors.foregroundMuted })} />;
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  frame: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: "100%",
    justifyContent: "center",
    marginHorizontal: -spacing[1],
  },
  unmeasured: { minHeight: MIN_IMAGE_HEIGHT },
  below: { marginTop: spacing[4] },
  box: {
    height: MIN_IMAGE_HEIGHT,
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface1,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: spacing[4],
    paddingVertical: spacing[6],
  },
  failure: { color: colors.foregroundMuted, ...text.body, textAlign: "center" },
  surface: { width: "100%", borderRadius: borderRadius.md, overflow: "hidden" },
  loading: {
    ...StyleSheet.absoluteFillObject,
    alignItems: "center",
    justifyContent: "center",
    pointerEvents: "none",
  },
}));
