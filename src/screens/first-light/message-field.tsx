import { useRef, useState } from "react";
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
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

const noImages = async () => undefined;

/** Says something to the agent, or stops it. What could not be sent comes back into the field. */
export function MessageField({ serverId, agentId }: { serverId: string; agentId: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const client = useHostRuntimeClient(serverId);
  const isActive = useSessionStore(({ sessions }) => selectAgentTurnPresentation(sessions[serverId], agentId).isActive);
  const field = useRef<EditingTextInputHandle>(null);
  const [isEmpty, setIsEmpty] = useState(true);

  async function send() {
    const text = field.current?.getText().trim();
    if (!text || !client) return;
    field.current?.replaceText("");
    setIsEmpty(true);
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
      if (field.current?.getText()) return;
      field.current?.replaceText(text);
      setIsEmpty(false);
    }
  }

  return (
    <View style={styles.bar}>
      <View style={styles.field}>
        <FormTextInput
          ref={field}
          accessibilityLabel={t("composer.input.accessibilityLabel")}
          placeholder={t("composer.placeholders.fallback")}
          onChangeText={(text) => setIsEmpty(!text.trim())}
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
