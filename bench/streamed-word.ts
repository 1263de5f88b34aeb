/*
 * Times how long streamed words take from an encoded frame to the session store, for a small host
 * and a large one, and counts how often the settled history is replaced meanwhile. Each host has a
 * connected client with a scripted answer, a replica and a follower of timelines, and both keep
 * their sessions in the one global store. Timeouts are mocked while words are timed, so the
 * follower's waits pass by ticks and not by the clock. That makes the order matter: connect, mock
 * the timers, measure, reset, close.
 */
import { mock } from "node:test";
import { followTimelines } from "@/host-runtime/session/follow-timelines";
import { ReplicaCache } from "@/replica/cache/replica-cache";
import { createTimelineReplica } from "@/replica/timeline/timeline-replica";
import { sessionStore } from "@/session/session-store";
import type { TimelineRecord } from "@/session/timeline/timeline-record";
import { createTimelineRecord } from "../tests/fakes/timeline-record.ts";
import { blankRowStore } from "./blank-row-store.ts";
import { connectClient, frameOf } from "./connect-client.ts";
import type { Row } from "./row.ts";

const epoch = "e";
/**
 * Ten rounds of these make the 1000 words that the last row speaks of.
 */
const wordsARound = 100;

/**
 * Gives so many settled entries and one open message. Its id is the one the streamed words carry,
 * so that they can join it.
 */
function recordOf(length: number): TimelineRecord {
  const open = { type: "assistant_message", messageId: "m", text: "So" } as const;
  const record = createTimelineRecord([
    ...Array.from({ length }, () => ({ type: "reasoning", text: "Hm" }) as const),
    open,
  ]);
  // Moves the last entry out of the settled ones: for a length of 10, eleven are made, ten stay
  // and the eleventh is open.
  return { ...record, entries: record.entries.slice(0, -1), open: record.entries.at(-1)! };
}

/** A host with so many agents, all streaming, and so many entries in the conversation that is on screen. */
async function connectHost(size: { agents: number; entries: number }) {
  // The count of agents tells the hosts apart in the shared store, so two hosts with equally many
  // would collide.
  const serverId = `host-${size.agents}`;
  // Starting from 1e11 keeps the last group at twelve digits, as in a UUID: agent 7 ends in
  // 100000000007.
  const agentIds = Array.from({ length: size.agents }, (_, n) => `00000000-0000-4000-8000-${1e11 + n}`);
  const agentId = agentIds[0]!;
  // Answers the request for a subscription, with its own request id, and ignores whatever else the
  // client sends.
  const { client, say } = connectClient((sent, answer) => {
    const { message } = JSON.parse(sent);
    if (message?.type !== "agent.timeline.set_subscription.request") return;
    const payload = { requestId: message.requestId, subscriptionId: "s", agentIds: message.agentIds };
    answer(frameOf({ type: "agent.timeline.set_subscription.response", payload }));
  });

  const cache = new ReplicaCache(blankRowStore);
  cache.setHosts([serverId]);
  const replica = createTimelineReplica({ serverId, storage: cache, prepareAgent: async () => {} });
  const actions = sessionStore.getState();
  actions.initializeSession(serverId, client);
  // The fetch never settles, so no fetched history can mix with the streamed words.
  const owner = followTimelines({
    serverId,
    client,
    directory: { setAgentRouteDemand() {}, fetchTimeline: () => new Promise(() => {}), applyAgentTurnLiveness() {} },
    replica,
  });
  // The agent on screen gets the long conversation, the others ten entries each.
  for (const id of agentIds) {
    const record = recordOf(id === agentId ? size.entries : 10);
    actions.changeAgentTimeline(serverId, id, { record, submissions: [], synchronized: true });
  }
  owner.setConnected(true);
  owner.replaceVisibleAgentIds("screen", [agentId]);
  // Gives what was started above a turn of the event loop, before words come in.
  await new Promise(setImmediate);

  // The settled entries and the open one come to size.entries + 1, so with ten entries the first
  // word has number 12.
  let seq = size.entries + 1;
  function writeWord(): string {
    seq += 1;
    const event = {
      type: "timeline",
      provider: "codex",
      item: { type: "assistant_message", text: "word ", messageId: "m" },
    };
    const payload = { subscriptionId: "s", agentId, event, timestamp: "2026-01-01T00:00:00Z", seq, epoch };
    return frameOf({ type: "agent_stream", payload });
  }
  const getHistory = () => sessionStore.getState().sessions.get(serverId)!.agentStreamTail.get(agentId);
  return {
    getHistory,
    /** How long it takes until some more words are in the store, each by itself. */
    timeWords(): number {
      // Encoded before the clock starts, so that making the frames is not measured. Each takes the
      // next number, so they have to be said in this order.
      const words = Array.from({ length: wordsARound }, writeWord);
      const start = performance.now();
      for (const word of words) {
        say(word);
        // Needs the mocked timers: measure has to enable them before it calls this.
        mock.timers.tick(50); // The next look at what has come.
      }
      const time = performance.now() - start;
      const range = sessionStore.getState().sessions.get(serverId)!.agentTimelineCursor.get(agentId);
      // Words that were dropped would look very quick, so the last number has to have arrived.
      if (range?.endSeq !== seq) throw new Error("The words are not in the store");
      return time;
    },
    close() {
      owner.dispose();
      void client.close();
      cache.setHosts([]);
    },
  };
}

/** For each new one, everything that is made of the settled conversation is made anew, such as its groups of tool calls. */
function countNewHistories(host: Awaited<ReturnType<typeof connectHost>>): number {
  // Compared by identity: the store may tell of other changes, and those leave this count alone.
  let known = host.getHistory();
  let changes = 0;
  const unsubscribe = sessionStore.subscribe(() => {
    const history = host.getHistory();
    if (history !== known) changes += 1;
    known = history;
  });
  for (let round = 0; round < 10; round += 1) host.timeWords();
  unsubscribe();
  return changes;
}

async function measure(): Promise<Row[]> {
  const few = await connectHost({ agents: 10, entries: 10 });
  const many = await connectHost({ agents: 200, entries: 5000 });
  mock.timers.enable({ apis: ["setTimeout"] });
  let [fewTime, manyTime] = [Infinity, Infinity];
  // By turns, so that whatever else the machine does meets both.
  for (let round = 0; round < 200; round += 1) {
    fewTime = Math.min(fewTime, few.timeWords());
    manyTime = Math.min(manyTime, many.timeWords());
  }
  // Still under mocked timers, since it says its words through timeWords too.
  const newHistories = countNewHistories(many);
  mock.timers.reset();
  few.close();
  many.close();
  return [
    {
      name: "a streamed word, from frame to store: 200 agents and 5000 entries over ten of each",
      figure: manyTime / fewTime,
      bound: 1.5,
    },
    { name: "1000 streamed words: histories to group anew", figure: newHistories, bound: 0 },
  ];
}

export const rows = measure();
