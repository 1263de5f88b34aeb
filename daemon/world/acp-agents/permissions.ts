import type {
  PermissionOption,
  PermissionOptionKind,
  RequestPermissionOutcome,
  RequestPermissionRequest,
} from "@agentclientprotocol/sdk";
import type {
  AgentPermissionAction,
  AgentPermissionRequest,
  AgentPermissionResponse,
} from "../../../src/protocol/agent-permissions.ts";
import type { ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import { readCommand, readInput, readPlan } from "./call-facts.ts";
import { describeCallContent } from "./describe-content.ts";

const looks: Record<PermissionOptionKind, Pick<AgentPermissionAction, "behavior" | "variant">> = {
  allow_once: { behavior: "allow", variant: "primary" },
  allow_always: { behavior: "allow", variant: "secondary" },
  reject_once: { behavior: "deny", variant: "secondary" },
  reject_always: { behavior: "deny", variant: "danger" },
};

/** Codex adds what its answers are called in its own code. People read them on the buttons. */
const withoutAnswers = (words: string) =>
  words.replace(/(^|\n)(Proposed Amendment|Available Decisions): [^]*?(?=\n[A-Z][A-Za-z ]+: |$)/g, "");

/** An agent's question as the app asks it, with the agent's own answers. */
export function describePermission(
  { toolCall, options }: RequestPermissionRequest,
  { name, detail }: ToolCallTimelineItem,
): Omit<AgentPermissionRequest, "id" | "provider"> {
  const actions = options.map(({ optionId: id, name: label, kind }) => ({ id, label, ...looks[kind] }));
  const title = toolCall.title ?? name;
  const plan = readPlan(toolCall);
  if (plan) return { kind: "plan", name, title, input: { plan }, actions };
  const words = withoutAnswers(describeCallContent(toolCall.content ?? []));
  // Many agents say once more what is there to read anyway.
  const isRepeated = [title, readCommand(toolCall)].some((text) => text?.includes(words.trim()));
  const reasons = [readInput(toolCall, "reason"), isRepeated ? undefined : words];
  const description = reasons.filter(Boolean).join("\n");
  return { kind: "tool", name, title, ...(description && { description }), detail, actions };
}

/** The agent's own answer that a person has chosen. Older apps only say yes or no. */
export function chooseOption(
  options: readonly PermissionOption[],
  { selectedActionId, behavior }: AgentPermissionResponse,
): RequestPermissionOutcome {
  const fitting = options.filter(({ kind }) => looks[kind].behavior === behavior);
  const option =
    options.find(({ optionId }) => optionId === selectedActionId) ??
    fitting.find(({ kind }) => kind.endsWith("_once")) ??
    fitting[0];
  return option ? { outcome: "selected", optionId: option.optionId } : { outcome: "cancelled" };
}
