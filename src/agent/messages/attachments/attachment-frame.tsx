/*
 * Draws what came with a message: a bordered tile, a label with two lines of text, and a thumbnail
 * for an image kept on this device. The thumbnail asks a hook for an address, which arrives
 * asynchronously and is kept in state under a key made from the attachment. The hook releases the
 * address again when that key changes or the component unmounts. Until an address is there, an
 * empty box of the same size holds the place.
 */
import { useEffect, useEffectEvent, useState, type ReactNode } from "react";
import { Image, Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { releaseAttachmentPreviewUrl, resolveAttachmentPreviewUrl } from "@/session/attachments/attachment-store";

interface FrameProps {
  onPress?: () => void;
  accessibilityLabel?: string;
  children: ReactNode;
}

/** The tile around what came along with a message. */
export function AttachmentFrame({ onPress, accessibilityLabel, children }: FrameProps) {
  if (!onPress) return <View style={styles.frame}>{children}</View>;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      onPress={onPress}
      style={styles.frame}
    >
      {children}
    </Pressable>
  );
}

interface LabelProps {
  icon?: ReactNode;
  title: string;
  subtitle: string;
}

export function AttachmentLabel({ icon, title, subtitle }: LabelProps) {
  return (
    <View style={styles.label}>
      {icon && <View style={styles.icon}>{icon}</View>}
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        <Text numberOfLines={1} style={styles.subtitle}>
          {subtitle}
        </Text>
      </View>
    </View>
  );
}

/** Where an image that is kept on this device can be shown from, as soon as that is known. */
export function useAttachmentPreviewUrl(metadata: AttachmentMetadata | null): string | undefined {
  const [preview, setPreview] = useState<{ key: string; url: string }>();
  // Reads the latest metadata without making it a dependency, so a new object with the same four
  // fields does not resolve the address again.
  const getMetadata = useEffectEvent(() => metadata);
  const key = metadata && [metadata.id, metadata.storageType, metadata.storageKey, metadata.mimeType].join(":");
  useEffect(() => {
    const attachment = getMetadata();
    if (!key || !attachment) return;
    let isCurrent = true;
    let shown: string | undefined;
    resolveAttachmentPreviewUrl(attachment).then(
      (url) => {
        // The cleanup ran before the address came and had nothing to release, so it is released
        // here and never reaches the state.
        if (!isCurrent) return releaseAttachmentPreviewUrl({ attachment, url });
        shown = url;
        setPreview({ key, url });
      },
      (error: unknown) =>
        console.error("[attachments] Failed to resolve preview URL", { attachmentId: attachment.id, error }),
    );
    return () => {
      isCurrent = false;
      if (shown) releaseAttachmentPreviewUrl({ attachment, url: shown });
    };
  }, [key]);
  // When the key changes, the state still holds the former attachment's address for a render or
  // more. Comparing the keys hides it, as the cleanup releases that address.
  return preview?.key === key ? preview?.url : undefined;
}

export function AttachmentThumbnail({ metadata }: { metadata: AttachmentMetadata }) {
  const uri = useAttachmentPreviewUrl(metadata);
  return uri ? <Image source={{ uri }} style={styles.thumbnail} /> : <View style={styles.thumbnail} />;
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  frame: {
    borderRadius: borderRadius.md,
    borderWidth: 1,
    borderColor: colors.borderAccent,
    overflow: "hidden",
  },
  label: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    height: 48,
    maxWidth: 260,
    paddingHorizontal: spacing[3],
    backgroundColor: colors.surface1,
  },
  icon: { width: 18, alignItems: "center" },
  texts: { flexShrink: 1, minWidth: 0 },
  title: { color: colors.foreground, ...text.body },
  subtitle: { color: colors.foregroundMuted, ...text.caption },
  thumbnail: { width: 48, height: 48, backgroundColor: colors.surface1 },
}));
