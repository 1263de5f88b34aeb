/*
 * Serves the history of agents and of their subagents, and passes on what is new in it. Requests
 * look up the agent, wait for its timeline to be prepared and then read a page, search it, list
 * its prompts or describe it for a fork. Live news comes from the one agents.news source:
 * followTimelines turns events and replacements into messages, and the subagent event picks out
 * the remaining kind it needs. The same follower serves a client's own choice of agents and the
 * broadcast.
 */
import type { Follow, MessageFamily } from "../sessions/message-family.ts";
import { describeConversation } from "../world/agents/describe-conversation.ts";
import { listPrompts, searchTimeline } from "../world/agents/search-timeline.ts";
import type { World } from "../world/world.ts";

/** Of all agents when none are named. */
function followTimelines({ agents }: World, agentIds?: readonly string[]): Follow {
  // No list and an empty list differ. Without a list this stays undefined and nobody is filtered
  // out; an empty list becomes an empty set, which lets no agent through.
  const followed = agentIds && new Set(agentIds);
  return (push) =>
    agents.news.add((news) => {
      const { agentId } = news;
      if (followed && !followed.has(agentId)) return;
      // Other kinds of news fall through without a message. Subagent updates are one of these and
      // have their own event below.
      if (news.kind === "event") {
        const { event, timestamp, position } = news;
        push({ type: "agent_stream", payload: { agentId, event, timestamp, ...position } });
      } else if (news.kind === "replacement") {
        // Only the new epoch is sent, not the entries, so a client has to fetch the timeline again
        // to see them.
        push({ type: "agent.timeline.replacement", payload: { agentId, epoch: news.epoch } });
      }
    });
}

export const timelines: MessageFamily = {
  features: [
    "selectiveAgentTimeline",
    "agentTimelinePromptIndex",
    "agentForkContext",
    "agentForkContextCursor",
    "providerSubagents",
    "projectedSubagentTimeline",
    "providerSubagentNesting",
  ],
  handlers: {
    // The request's id and type are taken out by name so that what is left in page holds the
    // paging fields alone.
    async fetch_agent_timeline_request(
      { agentId, requestId: _requestId, type: _type, ...page },
      { world: { agents } },
    ) {
      const agent = agents.get(agentId);
      // The timeline must be prepared before page reads it; the same wait stands before the other
      // reads of entries here.
      await agent.timeline.prepare();
      return { agentId, agent: agent.snapshot, ...agent.timeline.page(page), error: null };
    },
    "agent.timeline.set_subscription.request": ({ agentIds }, { world, subscribe }) => ({
      subscriptionId: subscribe(followTimelines(world, agentIds), "timelines"),
      agentIds,
    }),
    async "agent.timeline.search.request"({ agentId, query, cursor }, { world: { agents } }) {
      const { timeline } = agents.get(agentId);
      // Both the epoch and the entries are read after this wait, so the results and the epoch sent
      // with them belong together.
      await timeline.prepare();
      return { agentId, epoch: timeline.epoch, ...searchTimeline(timeline.entries, query, cursor), error: null };
    },
    async "agent.timeline.list_prompts.request"({ agentId }, { world: { agents } }) {
      const { timeline } = agents.get(agentId);
      // As with the search, the epoch is read after the wait and so fits the prompts listed beside
      // it.
      await timeline.prepare();
      return { agentId, epoch: timeline.epoch, prompts: listPrompts(timeline.entries), error: null };
    },
    "agent.timeline.append.request"({ agentId, item }, { world: { agents } }) {
      // A client has no plugin's name to show, so all of them write under this one.
      return agents.get(agentId).record({ ...item, pluginId: "client" });
    },
    async "agent.fork_context.request"({ agentId, boundaryCursor, boundaryMessageId }, { world: { agents } }) {
      const agent = agents.get(agentId);
      const { timeline, snapshot } = agent;
      // What came earlier is fetched apart from the timeline and handed over as its own argument.
      // The title comes from the snapshot taken before both waits.
      const earlier = await agent.readEarlier();
      await timeline.prepare();
      // The cut may be given as a cursor or as a message's id; both are passed on as they came,
      // and describeConversation settles which one counts.
      const boundary = { cursor: boundaryCursor, messageId: boundaryMessageId };
      return { agentId, ...describeConversation(timeline, snapshot.title, boundary, earlier), error: null };
    },

    "agent.provider_subagents.list.request": ({ parentAgentId }, { world: { agents } }) => ({
      parentAgentId,
      subagents: agents.get(parentAgentId).subagents.descriptors,
      error: null,
    }),
    async "agent.provider_subagents.timeline.get.request"(message, { world: { agents } }) {
      const { parentAgentId, subagentId, direction, cursor, limit } = message;
      const subagent = agents.get(parentAgentId).subagents.get(subagentId);
      // An unknown subagent makes the request fail here, before its timeline is touched.
      if (!subagent) throw new Error("This agent has no such subagent.");
      await subagent.timeline.prepare();
      // The page's own projection is dropped because page is spread after the fixed "projected" in
      // the answer and would otherwise overwrite it.
      const { entries, projection: _projection, ...page } = subagent.timeline.page({ direction, cursor, limit });
      // An entry can cover a span of sequence numbers, and seq names the last of them. One that
      // runs from 4 to 7 gets seq 7, with seqStart 4 and seqEnd 7 beside it.
      const rows = entries.map(({ item, timestamp, seqStart, seqEnd, sourceSeqRanges }) => ({
        item,
        timestamp,
        seq: seqEnd,
        seqStart,
        seqEnd,
        sourceSeqRanges,
      }));
      const { provider } = subagent.descriptor;
      return { parentAgentId, subagentId, provider, projection: "projected", ...page, rows, error: null };
    },
  },
  broadcasts: { selectiveAgentTimeline: followTimelines },
  events: {
    "agent.provider_subagents.update":
      ({ agents }) =>
      (push) =>
        agents.news.add((news) => {
          // The update is passed on for subagents of all agents; the choice made with
          // set_subscription has no effect on this event.
          if (news.kind === "subagent") push({ type: "agent.provider_subagents.update", payload: news.update });
        }),
  },
};
