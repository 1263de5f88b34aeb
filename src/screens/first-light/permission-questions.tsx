/*
 * Shows the permission requests one agent is waiting on, a card for each, and sends back what the
 * person decides. The requests come from the session store, narrowed to the agent. A card offers
 * either a question form or a row of action buttons, and both end in the same answer function,
 * which goes through the host's client. Each card keeps its own busy state, so answering one
 * leaves the others usable.
 */
import { dequal } from "dequal";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { ScrollView } from "@/ui/scroll-view";
import { StyleSheet } from "react-native-unistyles";
import { parseQuestionFormQuestions } from "@/agent/questions/question-form";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import type { AgentPermissionAction, AgentPermissionRequest } from "@/protocol/agent-permissions";
import { useSessionStore } from "@/session/use-session-store";
import { Button } from "@/ui/controls/button";
import { useToast } from "@/ui/overlays/toast";
import { QuestionForm } from "./question-form-view";

/** What an agent waits to be allowed. */
export function PermissionQuestions({ serverId, agentId }: { serverId: string; agentId: string }) {
  // This selector builds a new array at every store change. Comparing by content with dequal keeps
  // the cards from rendering again when the requests are the same. A missing session counts as no
  // requests.
  const requests = useSessionStore(({ sessions }) => {
    const pending = sessions.get(serverId)?.pendingPermissions.values() ?? [];
    return [...pending].filter((entry) => entry.agentId === agentId).map(({ request }) => request);
  }, dequal);
  if (requests.length === 0) return null;
  return (
    <ScrollView style={styles.questions} contentContainerStyle={styles.cards}>
      {requests.map((request) => (
        <PermissionQuestion key={request.id} serverId={serverId} agentId={agentId} request={request} />
      ))}
    </ScrollView>
  );
}

/**
 * What goes back to the agent. Buttons send behavior and selectedActionId; the question form sends
 * updatedInput when answered, and behavior "deny" alone when dismissed.
 */
interface Answer {
  behavior: "allow" | "deny";
  selectedActionId?: string;
  updatedInput?: Record<string, unknown>;
}

interface Props {
  serverId: string;
  agentId: string;
  request: AgentPermissionRequest;
}

function PermissionQuestion({ serverId, agentId, request }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const [isAnswering, setIsAnswering] = useState(false);
  // Undefined for other kinds of request. Without parsed questions the card falls back to the
  // action buttons.
  const questions = request.kind === "question" ? parseQuestionFormQuestions(request.input) : undefined;
  // Deny and accept stand in when the request has no actions of its own; any list it does bring is
  // used as it is.
  const actions: AgentPermissionAction[] = request.actions ?? [
    { id: "deny", label: t("agentStream.permission.deny"), behavior: "deny" },
    { id: "accept", label: t("agentStream.permission.accept"), behavior: "allow", variant: "primary" },
  ];

  // Every button and the form come through here. The controls lock before the request is sent, so
  // a second press can't answer it again while the first is under way.
  async function answer(response: Answer) {
    // Stands before the lock: without a client nothing is sent, and the controls must not stay
    // disabled.
    if (!client) return;
    setIsAnswering(true);
    try {
      await client.respondToPermissionAndWait(agentId, request.id, response);
    } catch (error) {
      toast.error(error instanceof Error ? error.message : String(error));
      // Unlocks after a failure alone, so the person can try again. After success the card stays
      // locked for as long as the request is still in the store.
      setIsAnswering(false);
    }
  }

  return (
    <View style={styles.card} role="group" aria-label={request.title ?? request.name}>
      <Text style={styles.title}>{request.title ?? request.name}</Text>
      {request.description && <Text style={styles.description}>{request.description}</Text>}
      {request.detail?.type === "shell" && <Text style={styles.command}>{request.detail.command}</Text>}
      {questions ? (
        <QuestionForm
          questions={questions}
          isDisabled={isAnswering || !isConnected}
          onAnswer={(answers) => void answer({ behavior: "allow", updatedInput: { ...request.input, answers } })}
          onDismiss={() => void answer({ behavior: "deny" })}
        />
      ) : (
        <View style={styles.actions}>
          {actions.map((action) => (
            <Button
              key={action.id}
              size="sm"
              variant={
                action.variant === "primary" ? "default" : action.variant === "danger" ? "destructive" : "outline"
              }
              disabled={isAnswering || !isConnected}
              onPress={() => void answer({ behavior: action.behavior, selectedActionId: action.id })}
            >
              {action.label}
            </Button>
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, fontFamily, spacing, text }) => ({
  questions: { flexGrow: 0 },
  cards: { gap: spacing[3] },
  card: {
    gap: spacing[2],
    padding: spacing[4],
    borderWidth: 1,
    borderColor: colors.borderAccent,
    borderRadius: borderRadius.xl,
    backgroundColor: colors.surface1,
  },
  title: { color: colors.foreground, ...text.bodyStrong },
  description: { color: colors.foregroundMuted, ...text.body },
  command: { color: colors.foreground, fontFamily: fontFamily.mono, ...text.code },
  actions: {
    flexDirection: "row",
    flexWrap: "wrap",
    justifyContent: "flex-end",
    gap: spacing[2],
    paddingTop: spacing[1],
  },
}));
