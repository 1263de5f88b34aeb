import { expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import type { DaemonClient } from "../../client/daemon-client.ts";
import { selectAgentTimelineState } from "../session-selectors.ts";
import { createSessionStore } from "../session-store.ts";
import { createSessionAgentStreamReducerQueue } from "./session-stream-queue.ts";
import type { StreamItem } from "./stream-item.ts";
import {
  isTimelineResumeSnapshotAuthoritative,
  planTimelineOlderFetch,
  planTimelineTailFetch,
  type TimelineFetchPlan,
} from "./timeline-fetch-plans.ts";
import type { TimelinePage } from "./timeline-page.ts";
import { processTimelineResponse } from "./timeline-response.ts";
import { hydrateTimelineUnits, readTimelineUnits } from "./timeline-unit.ts";
import { createViewedTimelineSync } from "./viewed-timelines.ts";

const local = prepareLocalDaemon();
const host = "host";

/** Holds one agent's timeline as the app does. */
function follow(client: DaemonClient, agentId: string) {
  const store = createSessionStore();
  store.getState().initializeSession(host, client);
  const session = () => store.getState().sessions[host]!;

  function apply(page: TimelinePage): void {
    const state = selectAgentTimelineState(session(), agentId);
    const range = state.status === "synced" ? (state.range ?? undefined) : undefined;
    const merged = processTimelineResponse({
      payload: page,
      currentTail: state.status === "cold" ? [] : state.items,
      currentHead: session().agentStreamHead.get(agentId) ?? [],
      currentCursor: range,
      isInitializing: state.status !== "synced",
      hasActiveInitDeferred: state.status !== "synced",
      initRequestDirection: page.direction,
      sendingClientMessageIds: [],
    });
    store.getState().applyAgentTimelineResponseState(host, agentId, {
      items: merged.tail,
      head: merged.head,
      range: merged.cursor,
      older: merged.older,
      newer: page.direction !== "before" && page.hasNewer,
      synchronized: isTimelineResumeSnapshotAuthoritative(page),
      acknowledgedClientMessageIds: merged.acknowledgedClientMessageIds,
    });
    for (const { cursor } of merged.sideEffects) sync.recoverGap(agentId, cursor);
  }
  async function fetchPage(plan: TimelineFetchPlan, reset = false): Promise<TimelinePage> {
    const page = await client.fetchAgentTimeline(agentId, plan);
    queue.flushAgent(agentId);
    apply(reset ? { ...page, reset } : page);
    queue.flushAgent(agentId);
    return page;
  }

  const sync = createViewedTimelineSync({
    observe(agentIds) {
      const observed = client.observeTimeline(agentIds);
      observed.subscribe({
        snapshot() {},
        update(message) {
          if (message.type === "agent.timeline.replacement") void fetchPage(planTimelineTailFetch()).catch(() => {});
          if (message.type !== "agent_stream") return;
          queue.enqueue(agentId, { ...message.payload, timestamp: new Date(message.payload.timestamp) });
        },
      });
      return observed;
    },
    readCursor: () => session().agentTimelineCursor.get(agentId),
    fetchPage: (_agentId, plan) => fetchPage(plan),
    fetchLatestTail: () => fetchPage(planTimelineTailFetch(), true),
    reportError() {},
    schedule(callback) {
      const timer = setTimeout(callback, 1);
      return () => clearTimeout(timer);
    },
    prepare: async () => {},
    replaceDemandedAgentIds() {},
    onCatchUpEnded() {},
  });
  const queue = createSessionAgentStreamReducerQueue({
    serverId: host,
    store,
    recoverTimelineGap: sync.recoverGap.bind(sync),
  });
  client.subscribeConnectionStatus(({ status }) => sync.setConnected(status === "connected"));
  sync.replaceVisibleAgentIds("screen", [agentId]);

  return {
    range: () => session().agentTimelineCursor.get(agentId),
    items: () => [...(session().agentStreamTail.get(agentId) ?? []), ...(session().agentStreamHead.get(agentId) ?? [])],
    async fetchOlder() {
      for (let range = this.range(); range && session().agentTimelineHasOlder.get(agentId); range = this.range()) {
        await fetchPage(planTimelineOlderFetch({ epoch: range.epoch, seq: range.startSeq }));
      }
    },
  };
}

/** What a person reads. Where a text was cut is no part of that. */
function read(items: StreamItem[]): string[] {
  const lines: string[] = [];
  let before: StreamItem | undefined;
  for (const item of items) {
    const text =
      "text" in item
        ? item.text
        : item.kind === "tool_call"
          ? `${item.payload.data.name} ${item.payload.data.status}`
          : "";
    const goesOn = (item.kind === "assistant_message" || item.kind === "thought") && before?.kind === item.kind;
    if (goesOn) lines.push(lines.pop() + text);
    else lines.push(`${item.kind}: ${text}`);
    before = item;
  }
  return lines;
}

test("whatever is lost on the way, the timeline that is held is the daemon's", async () => {
  const client = await local.connect();
  const { id } = await client.createAgent({ provider: "claude", cwd: local.home });
  const agent = local.daemon.host.world.agents.get(id);
  const held = follow(client, id);
  const { agents } = local.daemon.host.world;

  let told = 0;
  let drops = 0;
  agents.news.add(() => {
    told += 1;
    if (told % 150 === 0) {
      local.daemon.sessions.drop();
      drops += 1;
    }
  });
  for (const text of ["/calls", "/handbook", "Hello", "/calls"]) {
    agent.prompt({ text, messageId: text + told });
    await agents.whenSettled(id);
    if (text === "Hello") agent.replaceTimeline();
  }
  const { epoch, rows } = agent.timeline;
  await vi.waitFor(() => expect(held.range()).toMatchObject({ epoch, endSeq: rows.length }));
  await held.fetchOlder();
  const whole = { ...agent.timeline.page({}), requestId: "", agentId: id, agent: null, error: null };
  console.log(drops, rows.length, held.items().length);
  expect(read(held.items())).toEqual(read(hydrateTimelineUnits(readTimelineUnits(whole), epoch)));
});
