import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import type { RequestOptions } from "../requests/requests.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";
import { subscribeTimeline, type TimelineEvent } from "../subscriptions/timeline-subscription.ts";
import { createAsk } from "./ask.ts";
import { unlessFailed } from "./payload-error.ts";
import { requireFeature } from "./require-feature.ts";

export type TimelinePageOptions = FieldsOf<"fetch_agent_timeline_request", "agentId"> & RequestOptions;
type SubagentTimeline = "agent.provider_subagents.timeline.get.request";
type SubagentPageOptions = FieldsOf<SubagentTimeline, "parentAgentId" | "subagentId"> & RequestOptions;
type ForkOptions = FieldsOf<"agent.fork_context.request", "agentId"> & Omit<RequestOptions, "timeout">;

const FORK_TIMEOUT_MS = 15_000;

export function timelineOperations({ connection, logger, requests, subscriptions }: ClientCore) {
  const ask = createAsk(requests);

  /** Follows what happens in these agents, live. */
  function observeTimeline(agentIds: string[], options?: ObserveOptions) {
    const request = { type: "agent.timeline.set_subscription.request" as const, agentIds };
    return subscriptions.observe("agent.timeline.set_subscription.response", request, options);
  }

  return {
    observeTimeline,

    /** Follows one agent, as a stream of events that also says when it broke and was taken up again. */
    subscribeAgentTimeline: (agentId: string, listener: (event: TimelineEvent) => void) =>
      subscribeTimeline(agentId, observeTimeline([agentId]), listener, (error) =>
        logger.error({ err: error }, "Timeline observation failed"),
      ),

    async fetchAgentTimeline(agentId: string, { requestId, timeout, mergeWindow, ...page }: TimelinePageOptions = {}) {
      const request = { type: "fetch_agent_timeline_request" as const, agentId, ...page };
      return unlessFailed(await ask({ ...request, mergeWindow: mergeWindow || undefined }, requestId, timeout));
    },

    async appendAgentTimelineItem(agentId: string, item: FieldsOf<"agent.timeline.append.request">["item"]) {
      const { seq, epoch } = await ask({ type: "agent.timeline.append.request", agentId, item });
      return { seq, epoch };
    },

    searchAgentTimeline: async (search: FieldsOf<"agent.timeline.search.request">) =>
      unlessFailed(await ask({ type: "agent.timeline.search.request", ...search })),

    listAgentTimelinePrompts: async (agentId: string, { requestId, timeout }: RequestOptions = {}) =>
      unlessFailed(await ask({ type: "agent.timeline.list_prompts.request", agentId }, requestId, timeout)),

    /** The agents that the provider itself runs inside of this one. */
    listProviderSubagents: async (parentAgentId: string, { requestId, timeout }: RequestOptions = {}) =>
      unlessFailed(await ask({ type: "agent.provider_subagents.list.request", parentAgentId }, requestId, timeout)),

    async fetchProviderSubagentTimeline(
      parentAgentId: string,
      subagentId: string,
      { requestId, timeout, ...page }: SubagentPageOptions = {},
    ) {
      requireFeature(connection, "projectedSubagentTimeline", "view subagent conversations");
      const type = "agent.provider_subagents.timeline.get.request";
      return unlessFailed(await ask({ type, parentAgentId, subagentId, ...page }, requestId, timeout));
    },

    /** The conversation up to a place in it, as a text to start another agent with. */
    async buildAgentForkContext(agentId: string, { requestId, boundaryCursor, boundaryMessageId }: ForkOptions = {}) {
      const boundary = { boundaryCursor, boundaryMessageId: boundaryMessageId || undefined };
      const request = { type: "agent.fork_context.request" as const, agentId, ...boundary };
      return unlessFailed(await ask(request, requestId, FORK_TIMEOUT_MS));
    },
  };
}
