import { createContext, memo, use, useState } from "react";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AssistantMessage } from "@/agent/messages/assistant-message";
import { createAssistantImageOccurrenceKey } from "@/agent/messages/images/image-acquisitions";
import { OverviewToolCallGroupView } from "@/agent/tool-calls/overview-tool-call-group-view";
import { ToolCall } from "@/agent/tool-calls/tool-call";
import type { OverviewToolCallGroup } from "@/agent/tool-calls/tool-call-groups";
import type { DaemonClient } from "@/client/daemon-client";
import type { TextPhase } from "@/rich-text/reveal/text-reveal";
import { useRevealedText } from "@/rich-text/reveal/use-revealed-text";
import type { StreamItem, ThoughtItem, ToolCallItem } from "@/session/timeline/stream-item";

export interface StreamOwner {
  serverId: string;
  agentId: string;
  cwd: string;
  client: DaemonClient | null;
  autoExpandReasoning: boolean;
}

/** Whose conversation it is. */
export const StreamOwnerContext = createContext<StreamOwner | null>(null);

function useStreamOwner(): StreamOwner {
  const owner = use(StreamOwnerContext);
  if (!owner) throw new Error("A stream's items must stand within its StreamOwnerContext");
  return owner;
}

interface Props {
  item: StreamItem;
  phase: TextPhase;
  group: OverviewToolCallGroup | undefined;
}

/** One thing in a conversation. */
export const StreamItemView = memo(function StreamItemView({ item, phase, group }: Props) {
  const { serverId, agentId, cwd, client } = useStreamOwner();
  switch (item.kind) {
    case "assistant_message":
      return (
        <AssistantMessage
          message={item.text}
          phase={phase}
          occurrenceKey={createAssistantImageOccurrenceKey({ agentId, itemId: item.id })}
          workspaceRoot={cwd.trim()}
          serverId={serverId}
          client={client}
        />
      );
    case "thought":
      return <Thought item={item} />;
    case "tool_call":
      return group ? <ToolCallGroup group={group} /> : <SingleToolCall item={item} />;
    default:
      return <Text style={styles.text}>{describe(item)}</Text>;
  }
});

function describe(item: Exclude<StreamItem, { kind: "assistant_message" | "thought" | "tool_call" }>): string {
  switch (item.kind) {
    case "user_message":
      return item.text;
    case "todo_list":
      return item.items.map(({ text }) => text).join("\n");
    case "notification":
      return item.message;
    case "compaction":
      return item.status;
    case "plugin":
      return item.itemKind;
  }
}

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

function SingleToolCall({ item, maxDetailHeight }: { item: ToolCallItem; maxDetailHeight?: number }) {
  const { cwd } = useStreamOwner();
  const { name, error, status, detail, metadata } = item.payload.data;
  return (
    <ToolCall
      toolName={name}
      status={status}
      detail={detail}
      error={error}
      cwd={cwd}
      metadata={metadata}
      maxDetailHeight={maxDetailHeight}
    />
  );
}

function ToolCallGroup({ group }: { group: OverviewToolCallGroup }) {
  const [isExpanded, setIsExpanded] = useState(false);
  return (
    <OverviewToolCallGroupView group={group} expanded={isExpanded} onExpandedChange={(_, next) => setIsExpanded(next)}>
      {isExpanded && group.run.calls.map((call) => <SingleToolCall key={call.id} item={call} maxDetailHeight={200} />)}
    </OverviewToolCallGroupView>
  );
}

const styles = StyleSheet.create(({ colors, fontSize }) => ({
  text: { color: colors.foreground, fontSize: fontSize.base, lineHeight: 20 },
}));
