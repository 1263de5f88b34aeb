/*
 * Renders one assistant message of the timeline through the shared message component. The host and
 * the workspace root come from the file link context instead of props, so they follow the provider
 * above it.
 */
import { AssistantMessage } from "@/agent/messages/assistant-message";
import { createAssistantImageOccurrenceKey } from "@/agent/messages/images/image-acquisitions";
import { useAssistantFileLinkResolverContext } from "@/agent/messages/links/file-link-resolver";
import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import type { TextPhase } from "@/rich-text/reveal/text-reveal";
import type { AssistantMessageItem } from "@/session/timeline/stream-item";

interface Props {
  item: AssistantMessageItem;
  agentId: string;
  phase: TextPhase;
}

/**
 * The image key is built from the agent and item ids, not from the text, so it stays the same
 * while the text changes.
 */
export function AgentAnswer({ item: { id, text }, agentId, phase }: Props) {
  const { serverId, workspaceRoot } = useAssistantFileLinkResolverContext();
  return (
    <AssistantMessage
      message={text}
      phase={phase}
      spacing="compactBoth"
      occurrenceKey={createAssistantImageOccurrenceKey({ agentId, itemId: id })}
      workspaceRoot={workspaceRoot}
      serverId={serverId}
      client={useHostRuntimeClient(serverId)}
    />
  );
}
