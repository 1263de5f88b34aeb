/*
 * Runs a client against a local daemon and checks that the app ends up with the same conversation
 * as the daemon, whatever happens to the line between them. `watch` connects the client to a
 * timeline owner: live events are queued there, and a replaced timeline makes it fetch the newest
 * page. The tests read the outcome from the session store, and `expectWhole` compares it with the
 * agent's own timeline in the daemon. The store is shared, so `watch` clears its session when the
 * test ends.
 */
import { setImmediate } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import type { Agent } from "../../../daemon/world/agents/agent.ts";
import { LooseLine } from "../../../tests/fakes/loose-line.ts";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import type { DaemonClient } from "../../client/daemon-client.ts";
import { sessionStore } from "../session-store.ts";
import { createViewedTimelineOwner } from "./create-viewed-timeline-owner.ts";
import type { StreamItem } from "./stream-item.ts";
import { deriveStreamItems } from "./derive-stream-items.ts";
import { readPageEntry } from "./timeline-entry.ts";
import { planTimelineOlderFetch, planTimelineTailFetch } from "./timeline-fetch-plans.ts";

const local = prepareLocalDaemon();
const serverId = "host";
/** In ms, for a machine that is busy with much else. */
const timeout = 120_000;
/**
 * Looked up anew on each call, so that a wait sees the latest state. It needs `watch` to have set
 * up the session first.
 */
const session = () => sessionStore.getState().sessions.get(serverId)!;

/** Shows one agent, as a screen of the app does. */
function watch(client: DaemonClient, agentId: string) {
  sessionStore.getState().initializeSession(serverId, client);
  const range = () => session().agentTimelineCursor.get(agentId);
  const owner = createViewedTimelineOwner({
    serverId,
    replica: { prepare: async () => {}, timelineUpdated() {} },
    replaceDemandedAgentIds() {},
    requestPage: (_, plan) => client.fetchAgentTimeline(agentId, plan),
    observe(agentIds) {
      const observed = client.observeTimeline(agentIds);
      observed.subscribe({
        snapshot() {},
        update(message) {
          // The line can drop meanwhile; then the next one brings it.
          if (message.type === "agent.timeline.replacement")
            owner.fetchPage(agentId, planTimelineTailFetch()).catch(() => {});
          if (message.type !== "agent_stream") return;
          // The timestamp goes back in as a `Date`; the other fields pass as they came.
          const { timestamp, ...event } = message.payload;
          owner.enqueueStreamEvent(agentId, { ...event, timestamp: new Date(timestamp) });
        },
      });
      return observed;
    },
    reportError() {},
    onCatchUpEnded() {},
  });
  client.subscribeConnectionStatus(({ status }) => owner.setConnected(status === "connected"));
  owner.replaceVisibleAgentIds("screen", [agentId]);
  // The owner goes first, so that it isn't left at work on a session that has been cleared.
  onTestFinished(() => {
    owner.dispose();
    sessionStore.getState().clearSession(serverId);
  });
  return { range, owner };
}

/** What a person reads. Into how many pieces a text was cut is no part of that. */
function read(items: StreamItem[]): string[] {
  const lines: string[] = [];
  let lastKind = "";
  for (const item of items) {
    const isText = item.kind === "assistant_message" || item.kind === "thought";
    // "Hel" and "lo" in a row become the one line "Hello", but a tool call or a thought between
    // them keeps them apart. There is a line to take back, since `lastKind` matches nothing before
    // the first item.
    if (isText && item.kind === lastKind) lines.push(lines.pop()! + item.text);
    else if (item.kind === "tool_call") lines.push(`${item.payload.data.name} ${item.payload.data.status}`);
    else lines.push("text" in item ? item.text : item.kind);
    lastKind = item.kind;
  }
  return lines;
}

function expectWhole({ id, timeline }: Agent): void {
  const whole = timeline.page({}).entries.map(readPageEntry);
  const { agentStreamTail, agentStreamHead } = session();
  // The settled tail has to be there; the head may be absent.
  const held = [...agentStreamTail.get(id)!, ...(agentStreamHead.get(id) ?? [])];
  expect(read(held)).toEqual(read(deriveStreamItems(whole, timeline.epoch)));
  // Reading compares no ids, so an id that occurs twice would otherwise go unnoticed.
  expect(new Set(held.map((item) => item.id)).size).toBe(held.length);
}

test("whatever the line and the epoch do, the device holds what the daemon holds", { timeout }, async () => {
  const client = await local.connect();
  const { id } = await client.createAgent({ provider: "claude", cwd: local.home });
  const { agents } = local.daemon.host.world;
  const agent = agents.get(id);
  const say = async (text: string) => {
    // The same text is said several times, so the timeline's current end goes into the id to tell
    // the messages apart.
    await agent.prompt({ text, messageId: `${text} ${agent.timeline.maxSeq}` });
    await agents.whenSettled(id);
  };
  // These turns come before anyone watches, so that the first page leaves older ones to be
  // fetched, which the wait below makes sure of.
  for (let turn = 0; turn < 5; turn += 1) await say("/calls");
  const { range, owner } = watch(client, id);
  await vi.waitFor(() => expect(session().agentTimelineHasOlder.get(id)).toBe(true), { timeout });

  async function fetchOlder() {
    // Read at each call, because every older page that is merged moves the start down.
    const { epoch, startSeq: seq } = range()!;
    await owner.fetchPage(id, planTimelineOlderFetch({ epoch, seq }));
  }
  let told = 0;
  // 150 is a multiple of 25, so right after a drop an older page may be asked for as well, and
  // such a fetch is allowed to fail.
  agents.news.add(() => {
    told += 1;
    if (told % 150 === 0) local.daemon.sessions.drop();
    // Someone scrolls up meanwhile. What the line cuts off is fetched at the end.
    if (told % 25 === 0 && session().agentTimelineHasOlder.get(id)) fetchOlder().catch(() => {});
  });
  for (const text of ["/calls", "/handbook", "Hello", "/calls"]) {
    await say(text);
    if (text === "Hello") agent.replaceTimeline();
  }
  // Read once the last turn has settled. The epoch is compared along with the end, as numbers of
  // different epochs say nothing about each other.
  const { epoch, maxSeq: endSeq } = agent.timeline;
  await vi.waitFor(() => expect(range()).toMatchObject({ epoch, endSeq }), { timeout });
  // One page at a time, since each request starts from where the last one left the range.
  while (session().agentTimelineHasOlder.get(id)) await fetchOlder();

  expectWhole(agent);
});

test("a client that no longer reads is cut off, and misses nothing", { timeout }, async () => {
  const line = await LooseLine.open(local.daemon.port);
  onTestFinished(() => line.close());
  const client = local.createClient({ url: `ws://127.0.0.1:${line.port}/ws` });
  await client.connect();
  const { id } = await client.createAgent({ provider: "claude", cwd: local.home });
  const agent = local.daemon.host.world.agents.get(id);
  const { range } = watch(client, id);
  await vi.waitFor(() => expect(range()).toBeDefined(), { timeout });

  // The first warning ends the loop below, and the count of warnings is checked again at the end.
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  onTestFinished(() => warn.mockRestore());
  line.hold("daemon");
  const megabyte = "x".repeat(1024 * 1024);
  // Each round records a little over a megabyte. If a hundred of them bring no warning, the check
  // fails instead of the loop running on.
  for (let count = 0; warn.mock.calls.length === 0; count += 1) {
    expect(count).toBeLessThan(100);
    agent.record({ type: "user_message", text: `${count} ${megabyte}`, messageId: `${count}` });
    // Gives the event loop a turn, without which nothing else in this process could run between
    // two records.
    await setImmediate();
  }
  line.hold();
  const { maxSeq: missed } = agent.timeline;
  // What is told while the long page is on its way must not cut the line again.
  const goOn = () => {
    agent.record({ type: "reasoning", text: "hm " });
    expect(range()?.endSeq).toBeGreaterThanOrEqual(missed);
  };
  await vi.waitFor(goOn, { timeout, interval: 5 });
  // Nothing more is recorded by now, so the range can come to rest at the exact end.
  await vi.waitFor(() => expect(range()?.endSeq).toBe(agent.timeline.maxSeq), { timeout });
  expectWhole(agent);
  // A second warning would mean that catching up had cut the line again.
  expect(warn).toHaveBeenCalledOnce();
});
