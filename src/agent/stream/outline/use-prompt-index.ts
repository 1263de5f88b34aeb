import type { DaemonClient } from "@/client/daemon-client";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { requireClient } from "@/session/require-client";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useValueWhile } from "@/ui/use-value-while";
import { stripSpokenPreview } from "../presentation/spoken-input";

export type TimelinePrompt = Awaited<ReturnType<DaemonClient["listAgentTimelinePrompts"]>>["prompts"][number];

interface Options {
  serverId: string;
  agentId: string;
  /** Of the timeline that the session holds, if it holds any. */
  epoch: string | null;
  streamItems: readonly StreamItem[];
  enabled: boolean;
}

const noPrompts: TimelinePrompt[] = [];

/** All prompts of an agent's timeline, held or not. They are asked for once it is known, and again for each new one. */
export function usePromptIndex({ serverId, agentId, epoch, streamItems, enabled }: Options): TimelinePrompt[] {
  const latest = streamItems.findLast(({ kind, timelineCursor }) => kind === "user_message" && timelineCursor);
  const { data } = useHostQuery(serverId, {
    queryKey: ["timelinePrompts", serverId, agentId, epoch, latest?.timelineCursor?.seq ?? null],
    queryFn: async () => {
      const index = await requireClient(serverId).listAgentTimelinePrompts(agentId);
      const prompts = index.prompts.map((prompt) => ({ ...prompt, preview: stripSpokenPreview(prompt.preview) }));
      return { ...index, prompts };
    },
    enabled: enabled && epoch !== null,
    retry: false,
    gcTime: 0,
    dataShape: "list",
    immutableWhen: () => true,
  });
  // When the host can't tell of the newest prompt, all others are still known.
  const index = useValueWhile(data !== undefined, data);
  return enabled && index?.epoch === epoch ? index.prompts : noPrompts;
}
