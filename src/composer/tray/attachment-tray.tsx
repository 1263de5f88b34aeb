import { useRef, type ComponentRef } from "react";
import { useTranslation } from "react-i18next";
import { useWindowDimensions, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { getFileTypeLabel } from "@/base/file-names";
import { PluginIcon } from "@/plugins/icons/plugin-icon";
import type { ComposerAttachment } from "@/session/composer-attachment";
import { isForgeAttachment } from "@/session/forge-attachment";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { ScrollView } from "@/ui/scroll-view";
import { ICON_SIZE } from "@/ui/theme/scales";
import type { PendingUpload } from "../intake/use-attachment-intake";
import { AttachmentFrame, AttachmentLabel, AttachmentThumbnail } from "../pills/attachment-frame";
import { AttachmentPill } from "../pills/attachment-pill";
import { describeAttachment, getListKeys } from "./describe-attachment";

/** However much is attached, the field below keeps its room: also on a phone that lies on its side. */
const MAX_HEIGHT = 190;
const MAX_SHARE = 0.25;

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
  const { height: windowHeight } = useWindowDimensions();
  const view = useRef<ComponentRef<typeof ScrollView>>(null);
  const contentHeight = useRef(0);
  /** What was just added is in sight. */
  const follow = (_width: number, height: number) => {
    if (height > contentHeight.current) view.current?.scrollToEnd({ animated: false });
    contentHeight.current = height;
  };
  return (
    <ScrollView
      ref={view}
      onContentSizeChange={follow}
      style={[styles.view, { maxHeight: Math.min(MAX_HEIGHT, windowHeight * MAX_SHARE) }]}
    >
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
    </ScrollView>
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
  // The remove buttons stand out over the pills' corners. So that they are not cut off, the tray reaches to the frame
  // around the field.
  view: {
    flexGrow: 0,
    marginTop: { xs: -spacing[3], md: -spacing[2] },
    marginLeft: { xs: -spacing[3], md: -spacing[2] },
  },
  // The gaps keep the remove buttons from reaching over the next pill.
  tray: {
    flexDirection: "row",
    flexWrap: "wrap",
    gap: { xs: spacing[6], md: spacing[3] },
    paddingTop: { xs: spacing[4], md: spacing[3] },
    paddingLeft: { xs: spacing[4], md: spacing[2] },
  },
}));
