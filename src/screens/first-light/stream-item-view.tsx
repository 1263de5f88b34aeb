/*
 * Draws one item of an agent's conversation. StreamItemView sets the distance and the boundary,
 * and ItemContent picks the view by the item's kind. Who the conversation belongs to comes through
 * context rather than props, so a provider has to stand above. Messages and thoughts are drawn
 * directly, while a tool call is shown alone or, when a group comes with it, as a group that
 * unfolds into single calls.
 */
import { createContext, memo, use, useState } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AssistantMessage } from "@/agent/messages/assistant-message";
import { createAssistantImageOccurrenceKey } from "@/agent/messages/images/image-acquisitions";
import { CompactionMarker, Notification, SpeakMessage, TodoListCard } from "@/agent/messages/timeline-notices";
import { UserMessage } from "@/agent/messages/user-message";
import { StreamItemBoundary } from "@/agent/stream/stream-item-boundary";
import { OverviewToolCallGroupView } from "@/agent/tool-calls/overview-tool-call-group-view";
import { ToolCall, type ToolCallProps } from "@/agent/tool-calls/tool-call";
import type { OverviewToolCallGroup } from "@/agent/tool-calls/tool-call-groups";
import type { DaemonClient } from "@/client/daemon-client";
import type { TextPhase } from "@/rich-text/reveal/text-reveal";
import { useRevealedText } from "@/rich-text/reveal/use-revealed-text";
import { getActiveMessageSubmissions } from "@/session/message-submissions";
import type { StreamItem, ThoughtItem, ToolCallItem, UserMessageItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import type { StreamGap } from "./stream-gap";

/**
 * Memo doesn't shield items from this context: a new owner object renders again every item that
 * reads it, even when the fields are equal. Whoever provides it should keep the object stable.
 */
export interface StreamOwner {
  serverId: string;
  agentId: string;
  cwd: string;
  /**
   * May be null, and is handed on as null to the message views.
   */
  client: DaemonClient | null;
  autoExpandReasoning: boolean;
}

/** Whose conversation it is. */
export const StreamOwnerContext = createContext<StreamOwner | null>(null);

function useStreamOwner(): StreamOwner {
  const owner = use(StreamOwnerContext);
  // The context starts as null, so an item outside a provider fails at once with a clear message
  // instead of later on a missing serverId.
  if (!owner) throw new Error("A stream's items must stand within its StreamOwnerContext");
  return owner;
}

interface Props {
  item: StreamItem;
  phase: TextPhase;
  /**
   * Set when this item stands for a whole run of tool calls; it is then drawn in place of the
   * item's own call.
   */
  group: OverviewToolCallGroup | undefined;
}

/** One thing in a conversation, and its distance from the one above. */
export const StreamItemView = memo(function StreamItemView({ gap, ...shown }: Props & { gap: StreamGap }) {
  // The gap names a style below. The margin sits outside the boundary, so it stays whatever the
  // boundary shows.
  return (
    <View style={styles[gap]}>
      <StreamItemBoundary item={shown.item} phase={shown.phase}>
        <ItemContent {...shown} />
      </StreamItemBoundary>
    </View>
  );
});

function ItemContent({ item, phase, group }: Props) {
  const { serverId, agentId, cwd, client } = useStreamOwner();
  // There is no default branch: a new kind of item needs a case here to be seen.
  switch (item.kind) {
    case "assistant_message":
      return (
        <AssistantMessage
          message={item.text}
          phase={phase}
          spacing="compactBoth"
          occurrenceKey={createAssistantImageOccurrenceKey({ agentId, itemId: item.id })}
          workspaceRoot={cwd.trim()}
          serverId={serverId}
          client={client}
        />
      );
    case "thought":
      return <Thought item={item} />;
    case "tool_call":
      // Alone, a call leaves out its outer spacing, because the gap above has already been set by
      // StreamItemView.
      return group ? <ToolCallGroup group={group} /> : <SingleToolCall item={item} disableOuterSpacing />;
    case "user_message":
      return <PersonsMessage item={item} />;
    case "todo_list":
      return <TodoListCard items={item.items} activity={item.activity} />;
    case "notification":
      return <Notification level={item.level} message={item.message} />;
    case "compaction":
      return <CompactionMarker status={item.status} trigger={item.trigger} preTokens={item.preTokens} />;
    case "plugin":
      return null; // only the plugin can draw it
  }
}

function PersonsMessage({ item }: { item: UserMessageItem }) {
  const { serverId, agentId, client } = useStreamOwner();
  const { clientMessageId } = item;
  const capabilities = useSessionStore(({ sessions }) => sessions.get(serverId)?.agents.get(agentId)?.capabilities);
  // Looks for a submission with this message's client id among the agent's active ones. The
  // selector gives a boolean, so other submissions coming and going don't render this message
  // again.
  const isPending = useSessionStore(({ sessions }) =>
    getActiveMessageSubmissions(sessions.get(serverId)?.messageSubmissions.get(agentId)).some(
      (submission) => submission.clientMessageId === clientMessageId,
    ),
  );
  return (
    <UserMessage
      serverId={serverId}
      agentId={agentId}
      client={client}
      messageId={item.messageId}
      message={item.text}
      images={item.images}
      attachments={item.attachments}
      timestamp={item.timestamp.getTime()}
      capabilities={capabilities}
      isPending={isPending}
    />
  );
}

/**
 * Reasoning borrows the look of a tool call: the revealed text goes in as its args, and "ready"
 * becomes "completed". Any other status counts as still running.
 */
function Thought({ item: { text, status } }: { item: ThoughtItem }) {
  const { autoExpandReasoning } = useStreamOwner();
  const isFinished = status === "ready";
  const revealed = useRevealedText(text, isFinished ? "complete" : "streaming");
  return (
    <ToolCall
      toolName="thinking"
      args={revealed}
      status={isFinished ? "completed" : "executing"}
      defaultExpanded={autoExpandReasoning}
      forceInline={autoExpandReasoning}
    />
  );
}

interface SingleToolCallProps extends Pick<ToolCallProps, "maxDetailHeight" | "disableOuterSpacing"> {
  item: ToolCallItem;
}

function SingleToolCall({ item, ...look }: SingleToolCallProps) {
  const { cwd } = useStreamOwner();
  const { name, error, status, detail, metadata } = item.payload.data;
  // Speech is shown as a message if its input is a string with more than whitespace. An input of "
  // " trims to nothing and is drawn as an ordinary tool call.
  if (name === "speak" && detail.type === "unknown" && typeof detail.input === "string" && detail.input.trim())
    return <SpeakMessage message={detail.input} disableOuterSpacing={look.disableOuterSpacing} />;
  return (
    <ToolCall toolName={name} status={status} detail={detail} error={error} cwd={cwd} metadata={metadata} {...look} />
  );
}

function ToolCallGroup({ group }: { group: OverviewToolCallGroup }) {
  // Starts folded. The calls are mounted while it is open, so folding it drops whatever state they
  // held.
  const [isExpanded, setIsExpanded] = useState(false);
  return (
    <OverviewToolCallGroupView group={group} expanded={isExpanded} onExpandedChange={(_, next) => setIsExpanded(next)}>
      {isExpanded &&
        group.run.calls.map((call) => (
          <SingleToolCall key={call.id} item={call} maxDetailHeight={200} disableOuterSpacing={false} />
        ))}
    </OverviewToolCallGroupView>
  );
}

/**
 * The keys must match the values of StreamGap, since they are looked up by name; "none" is there
 * for that reason, though it is empty.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  none: {},
  line: { marginTop: spacing[1] },
  block: { marginTop: spacing[3] },
  turn: { marginTop: spacing[8] },
}));
