import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { getFileTypeLabel } from "@/base/file-names";
import { PluginIcon } from "@/plugins/icons/plugin-icon";
import type { ComposerAttachment } from "@/session/composer-attachment";
import { isForgeAttachment } from "@/session/forge-attachment";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { ICON_SIZE } from "@/ui/theme/scales";
import type { PendingUpload } from "../intake/use-attachment-intake";
import { AttachmentFrame, AttachmentLabel, AttachmentThumbnail } from "../pills/attachment-frame";
import { AttachmentPill } from "../pills/attachment-pill";
import { describeAttachment, getListKeys } from "./describe-attachment";

interface Props {
  attachments: readonly ComposerAttachment[];
  pendingUploads: readonly PendingUpload[];
  /** The message is under way as it is. */
  disabled: boolean;
  onOpen: (attachment: ComposerAttachment) => void;
  onRemove: (attachment: ComposerAttachment) => void;
}

/** What will be sent with the message, and what is still on its way to the host. */
export function AttachmentTray({ attachments, pendingUploads, ...pill }: Props) {
  const { colors } = useUnistyles().theme;
  const keys = getListKeys(attachments);
  return (
    <View testID="composer-attachment-tray" style={styles.tray}>
      {attachments.map((attachment, index) => (
        <Pill key={keys[index]} attachment={attachment} {...pill} />
      ))}
      {pendingUploads.map(({ id, file: { fileName } }) => (
        <AttachmentFrame key={id} testID="composer-pending-file-attachment">
          <AttachmentLabel
            icon={<LoadingSpinner size={18} color={colors.foregroundMuted} />}
            title={fileName}
            subtitle={getFileTypeLabel(fileName) ?? ""}
          />
        </AttachmentFrame>
      ))}
    </View>
  );
}

type PillProps = Pick<Props, "disabled" | "onOpen" | "onRemove"> & { attachment: ComposerAttachment };

function Pill({ attachment, disabled, onOpen, onRemove }: PillProps) {
  const { t } = useTranslation();
  const actions = { disabled, onOpen: () => onOpen(attachment), onRemove: () => onRemove(attachment) };
  if (attachment.kind === "image") {
    return (
      <AttachmentPill
        {...actions}
        testID="composer-image-attachment-pill"
        openAccessibilityLabel={t("composer.attachments.openImage")}
        removeAccessibilityLabel={t("composer.attachments.removeImage")}
      >
        <AttachmentThumbnail metadata={attachment.metadata} />
      </AttachmentPill>
    );
  }
  const { icon, title, subtitle, labels } = describeAttachment(attachment, t);
  const kind = isForgeAttachment(attachment) ? "github" : attachment.kind;
  return (
    <AttachmentPill
      {...actions}
      testID={`composer-${kind.replaceAll("_", "-")}-attachment-pill`}
      openAccessibilityLabel={labels.open}
      removeAccessibilityLabel={labels.remove}
    >
      <AttachmentLabel
        icon={attachment.kind === "plugin_resource" ? <SourceIcon name={attachment.sourceIcon} /> : icon}
        title={title}
        subtitle={subtitle}
      />
    </AttachmentPill>
  );
}

function SourceIcon({ name }: { name: string }) {
  return <PluginIcon name={name} size={ICON_SIZE.sm} color={useUnistyles().theme.colors.foregroundMuted} />;
}

const styles = StyleSheet.create(({ spacing }) => ({
  // The remove buttons stand out over the pills' corners, and must not reach over the next pill.
  tray: {
    flexDirection: "row",
    flexWrap: "wrap",
    gap: { xs: spacing[6], md: spacing[3] },
    paddingTop: spacing[1],
    paddingLeft: { xs: spacing[1], md: 0 },
  },
}));
