import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { dispatchComposerAgentMessage } from "@/session/sending/send-message";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { ArrowUp, Square } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import type { MessageDraft } from "./use-message-draft";

const noImages = async () => undefined;

interface Props {
  serverId: string;
  agentId: string;
  draft: MessageDraft;
}

/** Says something to the agent, or stops it. What could not be sent comes back into the field. */
export function MessageField({ serverId, agentId, draft }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const client = useHostRuntimeClient(serverId);
  const isActive = useSessionStore(({ sessions }) => selectAgentTurnPresentation(sessions[serverId], agentId).isActive);
  const { field, isEmpty, noticeText, getSnapshot, setText } = draft;

  async function send() {
    const text = getSnapshot().trim();
    if (!text || !client) return;
    setText("");
    try {
      await dispatchComposerAgentMessage({
        client,
        serverId,
        agentId,
        text,
        attachments: [],
        encodeImages: noImages,
        activeTurnBehavior: "steer",
      });
    } catch (error) {
      toast.error(error instanceof Error ? error.message : String(error));
      if (!getSnapshot()) setText(text);
    }
  }

  return (
    <View style={styles.bar}>
      <View style={styles.field}>
        <FormTextInput
          ref={field}
          accessibilityLabel={t("composer.input.accessibilityLabel")}
          placeholder={t("composer.placeholders.fallback")}
          onChangeText={noticeText}
          onSubmitEditing={() => void send()}
          submitBehavior="submit"
        />
      </View>
      {isActive && isEmpty ? (
        <Button
          variant="secondary"
          leftIcon={Square}
          aria-label={t("composer.cancel.stopAgent")}
          disabled={!client}
          onPress={() => void client?.cancelAgent(agentId).catch((error: unknown) => toast.error(String(error)))}
        />
      ) : (
        <Button
          variant="default"
          leftIcon={ArrowUp}
          aria-label={t("composer.input.sendMessage")}
          disabled={isEmpty || !client}
          onPress={() => void send()}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  bar: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  field: { flex: 1 },
}));
