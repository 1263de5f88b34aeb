import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { QueuedComposerMessage } from "@/session/session-state";
import { unlessSecondPress } from "@/ui/controls/unless-second-press";
import { ArrowUp, Paperclip, Pencil } from "@/ui/icons";
import { ScrollView } from "@/ui/scroll-view";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { RoundButton } from "../message-input/round-button";

interface Props {
  messages: readonly QueuedComposerMessage[];
  onEdit: (messageId: string) => void;
  onSendNow: (messageId: string) => void;
}

/** What waits until the agent has finished, in the order in which it goes out. */
export function QueueTrack({ messages, onEdit, onSendNow }: Props) {
  if (messages.length === 0) return null;
  return (
    <ScrollView role="list" style={styles.track} contentContainerStyle={styles.rows}>
      {messages.map((message) => (
        <QueuedMessageRow key={message.id} message={message} onEdit={onEdit} onSendNow={onSendNow} />
      ))}
    </ScrollView>
  );
}

function QueuedMessageRow({
  message: { id, text, attachments },
  onEdit,
  onSendNow,
}: Omit<Props, "messages"> & { message: QueuedComposerMessage }) {
  const { t } = useTranslation();
  return (
    <View role="listitem" testID="queued-message" style={styles.row}>
      <View style={styles.message}>
        {text !== "" && (
          <Text numberOfLines={2} style={styles.text}>
            {text}
          </Text>
        )}
        {attachments.length > 0 && (
          <View style={styles.attached}>
            <ThemedIcon icon={Paperclip} size={12} color={foregroundMuted} />
            <Text style={styles.count}>{t("composer.attachments.count", { count: attachments.length })}</Text>
          </View>
        )}
      </View>
      {/* When a message has gone, another one takes its place. */}
      <RoundButton
        icon={Pencil}
        label={t("composer.attachments.editQueuedMessage")}
        onPress={unlessSecondPress(() => onEdit(id))}
      />
      <RoundButton
        icon={ArrowUp}
        label={t("composer.attachments.sendQueuedMessageNow")}
        onPress={unlessSecondPress(() => onSendNow(id))}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, borderRadius, borderWidth, text }) => ({
  // However much waits, the conversation stays in sight.
  track: { flexGrow: 0, maxHeight: 180, marginBottom: spacing[2] },
  // A button's reach goes beyond its row, and would be something to scroll to.
  rows: { gap: spacing[2], overflow: "hidden" },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: { xs: spacing[2], md: spacing[1.5] },
    paddingVertical: { xs: spacing[2], md: spacing[1] },
    paddingLeft: spacing[3],
    paddingRight: spacing[2],
    borderWidth: borderWidth[1],
    borderRadius: borderRadius["2xl"],
    borderColor: colors.border,
    backgroundColor: colors.surface1,
  },
  message: { flex: 1, minWidth: 0 },
  text: { color: colors.foreground, ...text.body },
  attached: { flexDirection: "row", alignItems: "center", gap: spacing[1] },
  count: { color: colors.foregroundMuted, ...text.caption },
}));
