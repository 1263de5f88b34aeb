import type { TFunction } from "i18next";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { DaemonRpcError } from "@/client/errors";
import type {
  AgentPermissionAction,
  AgentPermissionRequest,
  AgentPermissionResponse,
} from "@/protocol/agent-permissions";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import { requireClient } from "@/session/require-client";
import { findAgent } from "@/session/session-selectors";
import type { PendingPermissionEntry } from "@/session/session-state";
import { useSessionStore } from "@/session/use-session-store";
import { useReturnToField } from "@/ui/keyboard/use-return-to-field";
import { useToast } from "@/ui/overlays/toast";
import { useStableEvent } from "@/ui/use-stable-event";
import { PlanCard } from "../messages/plan-card";
import { stripCwdPrefix } from "../tool-calls/tool-call-display-model";
import { noteInDoubt, type GivenAnswer } from "./answers-in-doubt";
import { getFilledFormsStore } from "./filled-forms-store";
import { hasCounted } from "./has-counted";
import { PermissionActions } from "./permission-actions";
import { PermissionDetails } from "./permission-details";
import { QuestionFormCard } from "./question-form-card";
import { returnTypedAnswer } from "./return-typed-answer";
import { revealHidden } from "./reveal-hidden";
import { useDecisionNotice } from "./use-decision-notice";

interface Props {
  permission: PendingPermissionEntry;
  serverId: string;
}

const ANSWER_TIMEOUT_MS = 15_000;

/** What an agent waits for: leave to do something, or answers to its questions. It goes once the host has the answer. */
export function PermissionRequestCard(props: Props) {
  return <OpenRequest key={props.permission.request.id} {...props} />;
}

function OpenRequest({ permission, serverId }: Props) {
  const { t } = useTranslation();
  const { respondingId, respond } = useResponse(permission, serverId);
  const { request, agentId } = permission;
  const cwd = useSessionStore(({ sessions }) => findAgent(sessions.get(serverId), agentId)?.cwd);
  if (request.kind === "question")
    return (
      <QuestionFormCard
        permission={permission}
        onRespond={(response, words) => void respond("form", { response, words })}
        isResponding={respondingId !== null}
      />
    );

  const { name, detail, input } = request;
  const description = revealHidden(request.description ?? "");
  const isPlan = request.kind === "plan";
  const title = isPlan
    ? t("agentStream.permission.plan")
    : revealHidden(request.title ?? (name || t("agentStream.permission.required")));
  // Some agents name a file by its whole path, which fills a phone's card with the folder that everything is in.
  const headline = stripCwdPrefix(title, cwd);
  const plan = readPlanText(request);
  const actions = (
    <PermissionActions
      actions={request.actions?.length ? request.actions : defaultActions(isPlan, t)}
      respondingId={respondingId}
      onPress={(action) => void respond(action.id, { response: toResponse(action), words: revealHidden(action.label) })}
    />
  );
  if (isPlan && plan)
    return (
      <PlanCard
        disableOuterSpacing
        title={title}
        description={description}
        text={plan}
        outcome="pending"
        footer={actions}
      />
    );
  return (
    <View role="group" aria-label={headline} style={styles.card}>
      <Text numberOfLines={isRepeatedBelow(title, detail) ? 2 : undefined} style={styles.title}>
        {headline}
      </Text>
      {description ? <Text style={styles.description}>{description}</Text> : null}
      {plan && <PlanCard disableOuterSpacing title={t("agentStream.permission.proposedPlan")} text={plan} />}
      {!isPlan && (detail ?? input) && (
        <PermissionDetails
          detail={detail ?? { type: "unknown", input: input ?? null, output: null }}
          title={title}
          cwd={cwd}
        />
      )}
      {actions}
    </View>
  );
}

/** Sends one answer at a time, and says so when it does not arrive. */
function useResponse({ key, agentId, request }: PendingPermissionEntry, serverId: string) {
  const { t } = useTranslation();
  const toast = useToast();
  const tellDecision = useDecisionNotice();
  // The card goes when the host confirms the answer.
  const setUsed = useReturnToField();
  const { setSettling } = getFilledFormsStore().getState();
  const [respondingId, setRespondingId] = useState<string | null>(null);
  const isGone = useRef(false);
  /** What was filled in is kept until both hold: the answer may fail after the person has gone elsewhere. */
  const hasArrived = useRef(false);
  const forgetOnceOver = useStableEvent(() => {
    if (isGone.current && hasArrived.current) getFilledFormsStore().getState().forget(key);
  });

  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
      forgetOnceOver();
    };
  }, [forgetOnceOver]);

  async function respond(id: string, answer: GivenAnswer) {
    const { response } = answer;
    setRespondingId(id);
    setUsed(true);
    setSettling(key, true);
    try {
      const client = requireClient(serverId);
      const { resolution } = await client.respondToPermissionAndWait(agentId, request.id, response, ANSWER_TIMEOUT_MS);
      if (!hasCounted(response, resolution)) {
        tellDecision(key, resolution);
        return void returnTypedAnswer({ serverId, agentId, key, decided: resolution });
      }
      hasArrived.current = true;
      forgetOnceOver();
    } catch (error) {
      setSettling(key, false);
      setUsed(false);
      console.error("[PermissionRequestCard] Failed to respond to permission:", error);
      const outcome = noteInDoubt(key, answer, error) ? "noWordYet" : "notAnswered";
      toast.error(error instanceof DaemonRpcError ? toErrorMessage(error) : t(`agentStream.permission.${outcome}`));
      setRespondingId(null);
    }
  }
  return { respondingId, respond };
}

function toResponse({ id, behavior }: AgentPermissionAction): AgentPermissionResponse {
  return behavior === "allow"
    ? { behavior, selectedActionId: id }
    : { behavior, selectedActionId: id, message: "Denied by user" };
}

function defaultActions(isPlan: boolean, t: TFunction): AgentPermissionAction[] {
  const accept = t(isPlan ? "agentStream.permission.implement" : "agentStream.permission.accept");
  return [
    { id: "reject", label: t("agentStream.permission.deny"), behavior: "deny", variant: "danger" },
    { id: "accept", label: accept, behavior: "allow", variant: "primary" },
  ];
}

function readPlanText({ metadata, input }: AgentPermissionRequest): string | undefined {
  const texts = [metadata?.["planText"], input?.["plan"]];
  const plan = texts.find((text): text is string => typeof text === "string" && text !== "");
  return plan && revealHidden(plan);
}

/** Many agents name a question after the whole command. */
function isRepeatedBelow(title: string, detail: ToolCallDetail | undefined): boolean {
  return detail?.type === "shell" && revealHidden(detail.command).includes(title.replaceAll("`", ""));
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  card: {
    gap: spacing[3],
    padding: spacing[3],
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: borderRadius.lg,
    backgroundColor: colors.surface1,
  },
  title: { color: colors.foreground, ...text.bodyStrong },
  description: { color: colors.foregroundMuted, ...text.body },
}));
