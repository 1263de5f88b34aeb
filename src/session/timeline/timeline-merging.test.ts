/*
 * Plays random sessions between an `AgentTimeline` and a small client, `App`, and compares what
 * the client ends up with to the daemon's timeline read in one go. `createAgent` makes up the
 * items, `live` appends them to the daemon and decides by dice what the client hears, misses or
 * fetches, and `read` turns both results into comparable lines. The dice are seeded, so a seed
 * stands for one fixed course of events. At the end of a session the client fetches whatever it
 * lacks, and only then is it compared.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { AgentTimeline, type PageRequest } from "../../../daemon/world/agents/agent-timeline.ts";
import type { AgentTimelineItem, ToolCallTimelineItem } from "../../protocol/timeline-items.ts";
import { processAgentStreamEvents } from "./live-events.ts";
import type { LiveTimelineEvent } from "./sequencing-gate.ts";
import type { StreamItem } from "./stream-item.ts";
import { isTimelineResumeSnapshotAuthoritative } from "./timeline-fetch-plans.ts";
import type { TimelineRange } from "./timeline-range.ts";
import { processTimelineResponse } from "./timeline-response.ts";
import { hydrateTimelineUnits, readTimelineUnits } from "./timeline-unit.ts";

// A daemon's timeline and an app that follows it over a bad line. Whatever happens on the way, both end up the same.

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "ruvak-"));
});
afterAll(() => rm(folder, { recursive: true }));

/** Gives whole numbers below `limit`, the same ones for the same seed. */
function dice(seed: number) {
  let state = seed;
  return (limit: number) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) | 0;
    // The shift keeps the upper 24 of 32 bits, as the low bits of such a generator repeat after
    // few steps. Divided by 2 ** 24 they give a fraction below 1, so the result runs from 0 to
    // `limit - 1`, and a limit of 0 gives 0.
    return Math.floor(((state >>> 8) / 2 ** 24) * limit);
  };
}

/** Tells of messages in pieces, thoughts, prompts, compactions, plugins' items and calls, of which several can be open. */
function createAgent(roll: (limit: number) => number, hasLongCalls: boolean) {
  const open: string[] = [];
  let told = 0;
  let message = 0;
  let isCompacting = false;
  return (): AgentTimelineItem => {
    // The running number goes into texts and ids, so a lost or repeated item shows up in the
    // comparison.
    told += 1;
    const text = `${told} `;
    const kind = roll(14);
    // Once a compaction is loading, the very next item completes it, whatever was rolled.
    if (isCompacting || kind === 13) {
      isCompacting = !isCompacting;
      return { type: "compaction", status: isCompacting ? "loading" : "completed" };
    }
    // With long calls there are just three ids, so later items update earlier ones. Otherwise each
    // id is new.
    if (kind === 12)
      return { type: "plugin", pluginId: "p", id: `${hasLongCalls ? roll(3) : told}`, kind: "k", version: told };
    if (kind < 5) {
      if (roll(6) === 0) message += 1;
      return { type: "assistant_message", text, messageId: `m${message}` };
    }
    if (kind < 7) return { type: "reasoning", text };
    if (kind === 7) return { type: "user_message", text, messageId: `u${told}`, clientMessageId: `c${told}` };
    // Kinds 8 to 11 get this far: 8 and 9 open a call, 10 and 11 end a random open one. With none
    // open, `splice` finds nothing and a new call is opened instead.
    const ended = hasLongCalls && kind > 9 ? open.splice(roll(open.length), 1)[0] : undefined;
    const callId = ended ?? `call ${told}`;
    if (!ended) open.push(callId);
    const status: ToolCallTimelineItem["status"] = ended || !hasLongCalls ? "completed" : "running";
    return { type: "tool_call", callId, name: "Bash", detail: { type: "shell", command: "ls" }, status, error: null };
  };
}

class App {
  tail: StreamItem[] = [];
  head: StreamItem[] = [];
  range: TimelineRange | null = null;
  isSynced = false;
  hasNewer = false;
  hasOlder = false;
  readonly #daemon: AgentTimeline;

  constructor(daemon: AgentTimeline) {
    this.#daemon = daemon;
  }

  get items(): StreamItem[] {
    return [...this.tail, ...this.head];
  }

  hear(events: LiveTimelineEvent[]): void {
    // Until a page has shown the newest end, the range is withheld, so events are not measured
    // against a place that may be out of date.
    const result = processAgentStreamEvents({
      events,
      currentTail: this.tail,
      currentHead: this.head,
      currentCursor: this.isSynced ? this.range : null,
      hasAuthoritativeBaseline: this.isSynced,
      isDetached: this.isSynced && this.hasNewer,
    });
    this.tail = result.tail;
    this.head = result.head;
    if (result.cursorChanged) this.range = result.cursor;
    // Runs after the results are stored, because `fetch` reads and replaces the same fields.
    for (const { cursor } of result.sideEffects) this.fetchAfter(cursor.endSeq);
  }

  fetch(request: PageRequest, reset = false) {
    // Small pages, so that even a short absence can span several of them.
    const page = this.#daemon.page({ limit: 6, ...request });
    const payload = { ...page, reset: page.reset || reset, requestId: "", agentId: "", agent: null, error: null };
    const merged = processTimelineResponse({
      payload,
      currentTail: this.tail,
      currentHead: this.head,
      currentCursor: this.range ?? undefined,
      isInitializing: !this.isSynced,
      hasActiveInitDeferred: !this.isSynced,
      initRequestDirection: "tail",
      sendingClientMessageIds: [],
    });
    this.tail = merged.tail;
    this.head = merged.head;
    if (merged.cursorChanged) this.range = merged.cursor ?? null;
    if (merged.older !== "unchanged") this.hasOlder = merged.older === "available";
    // A page of older entries says nothing about whether the client has reached the newest end.
    if (page.direction !== "before") this.hasNewer = page.hasNewer;
    // Stays true once reached, until `restart` clears it.
    this.isSynced ||= isTimelineResumeSnapshotAuthoritative(payload);
    return page;
  }

  fetchAfter(seq: number) {
    return this.fetch({ direction: "after", cursor: { epoch: this.range!.epoch, seq } });
  }

  /** Page by page, or by the newest one in place of all the others. */
  catchUp(isLong: boolean): void {
    if (!this.range) return void this.fetch({});
    // Each further page starts where the last one ended. A long absence gives up after the first
    // page that has more behind it, and takes the newest page with a reset.
    for (let page = this.fetchAfter(this.range.endSeq); page.hasNewer; page = this.fetchAfter(page.endCursor!.seq)) {
      if (isLong) return void this.fetch({}, true);
    }
  }

  fetchOlder(): void {
    if (this.hasOlder && this.range) {
      this.fetch({ direction: "before", cursor: { epoch: this.range.epoch, seq: this.range.startSeq } });
    }
  }

  /** Starts anew with what the device has kept. */
  restart(): void {
    // The range is kept, so the next catch-up goes on from there, but `isSynced` is cleared and
    // live events have no baseline until then.
    this.tail = this.items;
    this.head = [];
    this.isSynced = false;
    this.hasNewer = false;
  }
}

/** What a person reads. Into how many pieces a text was cut is no part of that, nor where in it a compaction stands. */
function read(items: StreamItem[]): string[] {
  const lines: string[] = [];
  // Statuses are listed at the end, so their number and order are compared but not their place.
  const compactions = items.flatMap((item) => (item.kind === "compaction" ? item.status : []));
  let last = "";
  for (const item of items) {
    if (item.kind === "compaction") continue;
    const isText = item.kind === "assistant_message" || item.kind === "thought";
    const text = isText && `${item.kind} ${"messageId" in item ? item.messageId : ""}: `;
    // Pieces "1 " and "2 " of message m0 become one line, "assistant_message m0: 1 2 ". A
    // compaction between them is skipped without touching `last`; any other kind of item ends the
    // line.
    if (text && text === last) lines.push(lines.pop()! + item.text);
    else if (item.kind === "tool_call") lines.push(`${item.payload.data.callId} ${item.payload.data.status}`);
    else if (item.kind === "plugin") lines.push(`${item.pluginItemId} ${item.version}`);
    else lines.push(`${text || "> "}${"text" in item ? item.text : ""}`);
    last = text || "";
  }
  return [...lines, ...compactions];
}

async function live(seed: number, { jumps }: { jumps: boolean }) {
  const roll = dice(seed);
  const daemon = await AgentTimeline.open(join(folder, `${seed} ${jumps}`), "codex");
  const app = new App(daemon);
  // A jump can set a call that outlasts it beside its place, so there the calls are short.
  const next = createAgent(roll, !jumps);
  const tell = (count: number) =>
    Array.from({ length: count }, (): LiveTimelineEvent => {
      const item = next();
      const timestamp = new Date(daemon.rows.length);
      // The daemon gets each item whether or not the client is online. What is told offline has to
      // come back through pages.
      const place = daemon.append({ item, timestamp: timestamp.toISOString(), turnId: "t" });
      return { event: { type: "timeline", provider: "codex", item, turnId: "t" }, timestamp, ...place };
    });

  tell(roll(30));
  app.catchUp(false);
  let isOnline = true;
  for (let step = 0; step < 60; step += 1) {
    const what = roll(20);
    // Of 20 rolls, 14 tell one to four items, two switch the line and two fetch older entries. The
    // last two jump to a window if jumps are on; otherwise a 19 cuts the timeline one time in ten.
    if (what < 14) {
      const events = tell(1 + roll(4));
      if (isOnline) app.hear(events);
    } else if (what < 16) {
      isOnline = !isOnline;
      if (!isOnline) continue;
      if (roll(3) === 0) {
        app.restart();
        // These events arrive before the catch-up, while the client has no synced baseline.
        app.hear(tell(2));
      }
      app.catchUp(roll(2) === 0);
    } else if (isOnline && what < 18) {
      app.fetchOlder();
    } else if (isOnline && jumps) {
      const cursor = { epoch: daemon.epoch, seq: 4 + roll(daemon.rows.length) };
      app.fetch({ direction: "before", cursor, mergeWindow: true });
    } else if (isOnline && what === 19 && roll(10) === 0) {
      daemon.cut(1 + roll(daemon.rows.length));
      // No reset is requested here, so it is up to the daemon's page to ask for one.
      app.fetch({});
    }
  }
  // Runs even if the session ended offline. Newer entries come first, then older ones until none
  // are left.
  app.catchUp(false);
  while (app.hasOlder) app.fetchOlder();

  const whole = { ...daemon.page({}), requestId: "", agentId: "", agent: null, error: null };
  const expected = hydrateTimelineUnits(readTimelineUnits(whole), daemon.epoch);
  const ids = app.items.map(({ id }) => id);
  await daemon.written;
  // Lists each id that already occurred further up.
  return { held: read(app.items), expected: read(expected), repeatedIds: ids.filter((id, at) => ids.indexOf(id) < at) };
}

test.each([{ jumps: false }, { jumps: true }])("nothing is lost, repeated or out of place: %o", async (way) => {
  for (let seed = 1; seed <= 150; seed += 1) {
    const { held, expected, repeatedIds } = await live(seed, way);
    // The seed in the message is enough to replay a failing session with `live`.
    expect(held, `seed ${seed}`).toEqual(expected);
    expect(repeatedIds, `seed ${seed}`).toEqual([]);
  }
});
