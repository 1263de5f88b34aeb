import { memo, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { cutAccents } from "@/base/cut-accents";
import { formatMessageTimestamp } from "@/base/time-text";
import { AttachmentFrame, AttachmentThumbnail } from "@/composer/pills/attachment-frame";
import { AttachmentLightbox } from "@/composer/pills/attachment-lightbox";
import type { AgentAttachment } from "@/protocol/agent-attachments";
import type { AgentCapabilityFlags } from "@/protocol/agent-records";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { AfterAMoment } from "@/ui/after-a-moment";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useDisableOuterSpacing } from "../outer-spacing";
import { AgentAttachmentTile } from "./attachments/agent-attachment-tile";
import { RewindMenu } from "./rewind/rewind-menu";
import { useRewindAgentMutation } from "./rewind/use-rewind-agent-mutation";
import { STREAM_METADATA_FONT_SIZE } from "./stream-metadata";
import { TurnCopyButton } from "./turn-copy-button";

interface Props {
  serverId: string;
  agentId: string;
  /** The daemon's id: without it the agent can't go back to this message. */
  messageId?: string;
  message: string;
  images?: readonly AttachmentMetadata[];
  attachments?: readonly AgentAttachment[];
  timestamp: number;
  capabilities?: AgentCapabilityFlags;
  /** Several messages in a row make a group. */
  isFirstInGroup?: boolean;
  isLastInGroup?: boolean;
  /** The daemon has not confirmed it yet. */
  isPending?: boolean;
  disableOuterSpacing?: boolean;
}

const none: readonly never[] = [];

/** What the person said to an agent. */
export const UserMessage = memo(function UserMessage({
  message,
  images = none,
  attachments = none,
  isFirstInGroup = true,
  isLastInGroup = true,
  isPending = false,
  disableOuterSpacing,
  ...details
}: Props) {
  const isCompact = useIsCompactFormFactor();
  const hasSpacing = !useDisableOuterSpacing(disableOuterSpacing);
  const hasText = message.trim() !== "";
  const hasAttachments = attachments.length > 0;
  const outerSpacing = [
    isFirstInGroup && styles.first,
    isFirstInGroup && isLastInGroup ? styles.alone : styles.inGroup,
  ];
  return (
    <View testID="user-message" aria-busy={isPending} style={[styles.root, hasSpacing && outerSpacing]}>
      <View style={styles.column}>
        <View style={styles.bubble}>
          {images.length > 0 && <Images images={images} isFollowed={hasAttachments || hasText} />}
          {hasAttachments && (
            <View style={[styles.tiles, hasText && styles.followed]}>
              {attachments.map((attachment, index) => (
                // The same one can be there twice.
                <AgentAttachmentTile key={index} attachment={attachment} />
              ))}
            </View>
          )}
          {!hasText && !hasAttachments && images.length === 0 && <AttachedElsewhere />}
          {hasText && (
            <Text selectable dataSet={messageText} style={styles.text}>
              {cutAccents(message)}
            </Text>
          )}
        </View>
        {hasText && (
          // Its place is always kept: nothing moves when it appears.
          <View
            testID="user-message-trailing-row"
            style={[
              styles.row,
              !isCompact && !isPending && styles.quiet,
              !isCompact && !isLastInGroup && styles.floating,
            ]}
          >
            {isPending ? <Sending /> : <Actions message={message} {...details} />}
          </View>
        )}
        {!hasText && isPending && (
          <View style={styles.below}>
            <Sending />
          </View>
        )}
      </View>
    </View>
  );
});

const messageText = { messageText: "true" };

/** The host tells nothing of what was attached, and this device doesn't know it. */
function AttachedElsewhere() {
  const { t } = useTranslation();
  return <Text style={styles.unknown}>{t("message.attachments.unknown")}</Text>;
}

/** A picture can take a while on a slow line. */
function Sending() {
  const { t } = useTranslation();
  return (
    <AfterAMoment>
      <Text style={styles.time}>{t("message.sending")}</Text>
    </AfterAMoment>
  );
}

function Images({ images, isFollowed }: { images: readonly AttachmentMetadata[]; isFollowed: boolean }) {
  const { t } = useTranslation();
  const [viewed, setViewed] = useState<AttachmentMetadata | null>(null);
  return (
    <View style={[styles.tiles, isFollowed && styles.followed]}>
      {images.map((image) => (
        <UserMessageImagePill
          key={image.id}
          image={image}
          onOpen={setViewed}
          accessibilityLabel={t("composer.attachments.openImage")}
        />
      ))}
      <AttachmentLightbox source={viewed && { type: "attachment", metadata: viewed }} onClose={() => setViewed(null)} />
    </View>
  );
}

interface ImagePillProps {
  image: AttachmentMetadata;
  onOpen: (image: AttachmentMetadata) => void;
  accessibilityLabel: string;
}

export function UserMessageImagePill({ image, onOpen, accessibilityLabel }: ImagePillProps) {
  return (
    <AttachmentFrame onPress={() => onOpen(image)} accessibilityLabel={accessibilityLabel}>
      <AttachmentThumbnail metadata={image} />
    </AttachmentFrame>
  );
}

type ActionsProps = Pick<Props, "serverId" | "agentId" | "messageId" | "message" | "timestamp" | "capabilities">;

function Actions({ serverId, agentId, messageId, message, timestamp, capabilities }: ActionsProps) {
  const { t } = useTranslation();
  const { rewindAgent, isPending } = useRewindAgentMutation({ serverId, agentId, messageId });
  return (
    <>
      <Text testID="user-message-timestamp" style={styles.time}>
        {formatMessageTimestamp(new Date(timestamp))}
      </Text>
      {capabilities && messageId && (
        <RewindMenu capabilities={capabilities} rewoundText={message} isPending={isPending} onRewind={rewindAgent} />
      )}
      <TurnCopyButton
        getContent={() => message}
        accessibilityLabel={t("message.actions.copyMessage")}
        containerStyle={styles.copy}
      />
    </>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, fontSize, spacing }) => ({
  root: { flexDirection: "row", justifyContent: "flex-end", _web: { userSelect: "text" } },
  first: { marginTop: spacing[4] },
  alone: { marginBottom: spacing[4] },
  inGroup: { marginBottom: spacing[1] },
  column: { alignItems: "flex-end", maxWidth: "100%" },
  bubble: {
    flexShrink: 1,
    minWidth: 0,
    maxWidth: "100%",
    padding: spacing[4],
    borderRadius: borderRadius["2xl"],
    borderTopRightRadius: borderRadius.sm,
    backgroundColor: colors.surface3,
  },
  tiles: { flexDirection: "row", flexWrap: "wrap", gap: spacing[2] },
  followed: { marginBottom: spacing[2] },
  text: {
    color: colors.foreground,
    fontSize: fontSize.content,
    _web: { lineHeight: Math.round(fontSize.content * 1.4), overflowWrap: "anywhere" },
  },
  unknown: { color: colors.foregroundMuted, fontSize: fontSize.content },
  row: {
    flexDirection: "row",
    alignItems: "center",
    alignSelf: "flex-end",
    // Fingers need more room between two buttons than a pointer.
    gap: { xs: 22, md: spacing[2] },
    height: 24,
    marginTop: spacing[2],
  },
  // Seen while the pointer is on the message, the keyboard on a button, or a menu open.
  quiet: {
    _web: {
      opacity: 0,
      pointerEvents: "none",
      "_is(:hover > *, :has(:focus-visible, [aria-expanded=true]))": { opacity: 1, pointerEvents: "auto" },
    },
  },
  // Between two bubbles, over the room that both leave around their texts.
  floating: {
    position: "absolute",
    right: spacing[3],
    bottom: -(24 + spacing[1]) / 2,
    marginTop: 0,
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface1,
  },
  // Over the room below the message, so that nothing moves when it goes.
  below: { position: "absolute", top: "100%", right: 0 },
  time: { color: colors.foregroundMuted, fontSize: STREAM_METADATA_FONT_SIZE },
  copy: { alignSelf: "center", padding: spacing[1], paddingTop: spacing[1], marginTop: 0, marginRight: -spacing[1] },
}));
