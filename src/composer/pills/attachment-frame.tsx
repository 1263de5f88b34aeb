/*
 * Draws the tile of an attachment: a bordered frame with either a label or a picture inside. The
 * frame knows nothing of its content and takes it as children, so the same pieces serve tiles that
 * can be removed and others. Label and picture share a height of 48, which keeps mixed tiles level
 * in a row. Only the picture has state of its own, for an address that could not be loaded.
 */
import { useState, type ReactElement, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Image, Pressable, Text, View, type PressableProps } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { useAttachmentPreviewUrl } from "@/session/attachments/use-attachment-preview-url";
import { AfterAMoment } from "@/ui/after-a-moment";
import { CircleDot, FileText, GitPullRequest, ImageOff, MessageSquareCode, MousePointer } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { AttachmentPillContent } from "./pill-content";

interface FrameProps extends Pick<PressableProps, "accessibilityLabel" | "disabled" | "testID"> {
  /**
   * Without it the frame is a plain View, not a button; accessibilityLabel and disabled then have
   * no effect.
   */
  onPress?: (() => void) | undefined;
  children: ReactNode;
}

/** The tile around what goes along with a message. */
export function AttachmentFrame({ onPress, accessibilityLabel, disabled, testID, children }: FrameProps) {
  if (!onPress)
    return (
      <View testID={testID} style={styles.frame}>
        {children}
      </View>
    );
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      disabled={disabled}
      testID={testID}
      onPress={onPress}
      style={styles.frame}
    >
      {children}
    </Pressable>
  );
}

/**
 * The Record type demands an entry for every icon name of AttachmentPillContent, so a name added
 * there has to get its drawing here before this compiles.
 */
const glyphs: Record<AttachmentPillContent["icon"], typeof FileText> = {
  review: MessageSquareCode,
  "change-request": GitPullRequest,
  issue: CircleDot,
  text: FileText,
  element: MousePointer,
};

interface LabelProps {
  /** One of the tiles' own drawings, or another. */
  icon?: AttachmentPillContent["icon"] | ReactElement | undefined;
  title: string;
  subtitle: string;
}

/**
 * A string is looked up in glyphs, while an element is drawn as it is. With no icon its box is
 * left out as well, and the texts move to the left edge.
 */
export function AttachmentLabel({ icon, title, subtitle }: LabelProps) {
  return (
    <View style={styles.label}>
      {icon && (
        <View style={styles.icon}>
          {typeof icon === "string" ? (
            <ThemedIcon icon={glyphs[icon]} size={ICON_SIZE.sm} color={foregroundMuted} />
          ) : (
            icon
          )}
        </View>
      )}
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

export function AttachmentThumbnail({ metadata }: { metadata: AttachmentMetadata }) {
  const { t } = useTranslation();
  const uri = useAttachmentPreviewUrl(metadata);
  // Holds the address that failed rather than a mere flag. If "a" fails, "a" is not tried again,
  // but as soon as the hook gives "b" the two differ and the image is drawn anew, with no reset
  // needed.
  const [failedUri, setFailedUri] = useState<string>();
  if (uri && uri !== failedUri)
    return <Image source={{ uri }} onError={() => setFailedUri(uri)} style={styles.thumbnail} />;
  // Stands in for the picture in two cases: at once when an address is there but failed, and
  // through AfterAMoment when there is no address.
  const missing = (
    <View role="img" aria-label={t("message.attachments.imageUnavailable")}>
      <ThemedIcon icon={ImageOff} size={ICON_SIZE.md} color={foregroundMuted} />
    </View>
  );
  // Where nothing is kept any more there is no address either.
  return <View style={[styles.thumbnail, styles.empty]}>{uri ? missing : <AfterAMoment>{missing}</AfterAMoment>}</View>;
}

/**
 * The frame's overflow clips square children to its round corners. In a label, flexShrink with
 * minWidth 0 lets the texts become narrower than their content, so that a long title is cut to one
 * line within the maxWidth of 260.
 */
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
  empty: { alignItems: "center", justifyContent: "center" },
}));
