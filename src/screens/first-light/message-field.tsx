/*
 * A field that sends a message to an agent, with a button that turns into a stop button while the
 * agent works. The draft belongs to the caller: this component reads it when sending, clears it,
 * and puts the text back if sending fails. The keyboard actions use the same stop function and
 * field ref as the visible controls. Session state tells whether a turn is active, and the host
 * runtime whether the host can be reached.
 */
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { RequestNotSentError } from "@/client/errors";
import { isWeb } from "@/device/platform";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { encodeImages } from "@/session/attachments/attachment-store";
import { dispatchComposerAgentMessage } from "@/session/sending/send-message";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { ArrowUp, Square } from "@/ui/icons";
import { ShortcutHint } from "@/ui/keyboard/shortcut-hint";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { useToast } from "@/ui/overlays/toast";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { returnToMessageDraft, type MessageDraft } from "./use-message-draft";

interface Props {
  serverId: string;
  agentId: string;
  draft: MessageDraft;
  onSend: () => void;
}

/** Says something to the agent, or stops it. What could not be sent comes back into the field. */
export function MessageField({ serverId, agentId, draft, onSend }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  // The server id stands in for the name while the host is not in the list.
  const hostName = useHosts().find((host) => host.serverId === serverId)?.label ?? serverId;
  // Selecting the boolean alone renders the field again when a turn starts or ends, not at each
  // change within it.
  const isActive = useSessionStore(
    ({ sessions }) => selectAgentTurnPresentation(sessions.get(serverId), agentId).isActive,
  );
  const { field, initialText, isEmpty, getSnapshot, setText, clear } = draft;

  // Where no keyboard comes up with it, whoever opens a conversation can write at once.
  const isSeen = useRetainedPanelActive();
  const isCompact = useIsCompactFormFactor();
  // Turns true again when a retained panel comes back into view, so the effect focuses the field
  // then too and not just on mount.
  const takesFocus = isWeb && isSeen && !isCompact;
  useEffect(() => {
    if (takesFocus) field.current?.focus();
  }, [takesFocus, field]);

  // Without a client this does nothing; a failed request is shown as a toast.
  const stop = () => void client?.cancelAgent(agentId).catch((error: unknown) => toast.error(String(error)));
  const stopKeys = useShortcutKeys("agent-interrupt");
  // The handler id contains host and agent, which keeps the fields of several conversations apart,
  // and a panel that is out of view does not take part.
  useKeyboardActionHandler({
    handlerId: `message-field:${serverId}:${agentId}`,
    actions: ["agent.interrupt", "message-input.focus"],
    enabled: isSeen,
    priority: 100,
    handle({ id }) {
      // Without an active turn or a connection there is nothing to stop, so the interrupt is
      // declined with false. Focusing the field has no such condition.
      if (id === "agent.interrupt" && !(isActive && isConnected)) return false;
      if (id === "agent.interrupt") stop();
      else field.current?.focus();
      return true;
    },
  });

  async function send() {
    // Read at the moment of sending. A text of blanks trims to nothing and returns before anything
    // is touched.
    const text = getSnapshot().trim();
    const hostAway = t("composer.errors.hostAway", { host: hostName });
    if (!text) return;
    // Checked before the draft is cleared, so without a client the text simply stays in the field.
    if (!client) return toast.error(hostAway);
    // Cleared before the request is awaited, so the next message can be typed while this one is on
    // its way. From here on the local text is what a failure restores.
    clear();
    onSend();
    try {
      await dispatchComposerAgentMessage({
        client,
        serverId,
        agentId,
        text,
        attachments: [],
        encodeImages,
        activeTurnBehavior: "steer",
      });
    } catch (error) {
      // An error saying that the request was never sent is reported as the host being away; others
      // show their own message. The text, already trimmed, then returns to the draft found by host
      // and agent.
      toast.error(error instanceof RequestNotSentError ? hostAway : toErrorMessage(error));
      await returnToMessageDraft({ serverId, agentId, text });
    }
  }

  // Stop is offered just while a turn is active and the draft is empty. Typing "wait" during a
  // turn brings the send button back, and that message is dispatched with the "steer" behavior.
  // Although the field is multiline, its submit behavior makes the return key send instead of
  // starting a new line.
  return (
    <View testID="message-input-root" style={styles.bar}>
      <View style={styles.field}>
        <FormTextInput
          ref={field}
          initialValue={initialText}
          accessibilityLabel={t("composer.input.accessibilityLabel")}
          placeholder={t("composer.placeholders.fallback")}
          onChangeText={setText}
          onSubmitEditing={() => void send()}
          multiline
          submitBehavior="submit"
          style={styles.input}
        />
      </View>
      {isActive && isEmpty ? (
        <Tooltip>
          <TooltipTrigger asChild>
            <Button
              variant="secondary"
              leftIcon={Square}
              aria-label={t("composer.cancel.stopAgent")}
              disabled={!isConnected}
              onPress={stop}
            />
          </TooltipTrigger>
          <TooltipContent side="top">
            <ShortcutHint label={t("composer.cancel.stopAgent")} chord={stopKeys} />
          </TooltipContent>
        </Tooltip>
      ) : (
        <Button
          variant="default"
          leftIcon={ArrowUp}
          aria-label={t("composer.input.sendMessage")}
          disabled={isEmpty}
          onPress={() => void send()}
        />
      )}
    </View>
  );
}

/**
 * The input grows with its text up to 200, and aligning to the end keeps the button beside the
 * last line.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  bar: { flexDirection: "row", alignItems: "flex-end", gap: spacing[2] },
  field: { flex: 1 },
  input: { maxHeight: 200 },
}));
