/*
 * Plays random agent histories against an AgentTimeline in a temporary folder and checks that a
 * client fed by live batches and fetched pages ends up showing the same as one fresh reading. Each
 * seed gives one run, which holds the client's tail, head and range in local variables. Both
 * processing functions take that state and hand back its replacement, while the follow-up fetches
 * they ask for wait in a shared list until the step is over. The test compares the two readings
 * for 1500 seeds and expects no difference.
 */
import { mkdtemp } from "node:fs/promises";
import { writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { AgentTimeline, type PageRequest } from "../../../daemon/world/agents/agent-timeline.ts";
import type { AgentTimelineItem } from "../../protocol/timeline-items.ts";
import { processAgentStreamEvents } from "./live-events.ts";
import type { LiveTimelineEvent } from "./sequencing-gate.ts";
import type { StreamItem } from "./stream-item.ts";
import type { TimelinePage } from "./timeline-page.ts";
import type { TimelineRange } from "./timeline-range.ts";
import { processTimelineResponse } from "./timeline-response.ts";
import { hydrateTimelineUnits, readTimelineUnits } from "./timeline-unit.ts";

/**
 * The same seed gives the same draws, so a failing run can be repeated; one draw more or less
 * shifts all that follow. The state wraps to 32 bits, and the result comes from its upper 24,
 * because the low bits of such a generator repeat soon. With n = 12 the draws are 0 to 11.
 */
function random(seed: number) {
  let state = seed;
  return (n: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) | 0;
    return Math.floor(((state >>> 8) / 2 ** 24) * n);
  };
}

/**
 * Joins neighbouring pieces of one message, so that how a text was cut up makes no difference to
 * the comparison: "1 " and "2 " of m0 become "a 1 2 ". Any other item in between starts a new
 * line, so a wrong order still shows.
 */
function show(items: StreamItem[]) {
  const out: string[] = [];
  let last = "";
  for (const item of items) {
    if (item.kind === "thought" || item.kind === "assistant_message") {
      const key = item.kind + ("messageId" in item ? item.messageId : "");
      if (key === last) out.push(out.pop() + item.text);
      else out.push(`${item.kind[0]} ${item.text}`);
      last = key;
    } else {
      last = "";
      if (item.kind === "user_message") out.push(`> ${item.text}`);
      else if (item.kind === "tool_call") out.push(`${item.payload.data.callId} ${item.payload.data.status}`);
      else out.push(`${item.kind}`);
    }
  }
  return out;
}

async function run(seed: number, log: (line: string) => void) {
  const pick = random(seed);
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  const timeline = await AgentTimeline.open(join(folder, "t"), "codex");
  let tail: StreamItem[] = [];
  let head: StreamItem[] = [];
  let range: TimelineRange | null = null;
  let synced = false;
  let newer = false;
  let older = false;
  let online = true;
  const calls: string[] = [];
  let message = 0;
  let n = 0;
  function nextItem(): AgentTimelineItem {
    n += 1;
    const k = pick(12);
    if (k < 5) {
      if (pick(6) === 0) message += 1;
      return { type: "assistant_message", text: `${n} `, messageId: `m${message}` };
    }
    if (k < 7) return { type: "reasoning", text: `${n} ` };
    if (k === 7) return { type: "user_message", text: `p${n}`, messageId: `u${n}`, clientMessageId: `c${n}` };
    const detail = { type: "shell", command: "x" } as const;
    if (k < 10 || calls.length === 0) {
      calls.push(`t${n}`);
      return { type: "tool_call", callId: `t${n}`, name: "Bash", detail, status: "running", error: null };
    }
    // Takes a random open call off the list, so calls finish out of order but each at most once.
    // The branch above has already returned if none is open.
    const callId = calls.splice(pick(calls.length), 1)[0]!;
    return { type: "tool_call", callId, name: "Bash", detail, status: "completed", error: null };
  }
  const effects: { epoch: string; endSeq: number }[] = [];
  function live(events: LiveTimelineEvent[]) {
    const r = processAgentStreamEvents({
      events,
      currentTail: tail,
      currentHead: head,
      currentCursor: synced ? range : null,
      hasAuthoritativeBaseline: synced,
      isDetached: synced && newer,
    });
    ({ tail, head } = r);
    if (r.cursorChanged) range = r.cursor;
    effects.push(...r.sideEffects.map((e) => e.cursor));
  }
  function fetch(request: PageRequest, init = false, forced = false) {
    const page = timeline.page({ limit: 6, ...request });
    const payload = {
      requestId: "",
      agentId: "a",
      agent: null,
      error: null,
      ...page,
      reset: page.reset || forced,
    } as TimelinePage;
    log(
      `fetch ${JSON.stringify(request)} held ${JSON.stringify(range)} -> ${payload.direction} ${payload.startCursor?.seq}-${payload.endCursor?.seq} max ${payload.window.maxSeq} reset ${payload.reset}`,
    );
    const r = processTimelineResponse({
      payload,
      currentTail: tail,
      currentHead: head,
      currentCursor: range ?? undefined,
      isInitializing: init,
      hasActiveInitDeferred: init,
      initRequestDirection: request.direction ?? "tail",
      sendingClientMessageIds: [],
    });
    ({ tail, head } = r);
    if (r.cursorChanged) range = r.cursor ?? null;
    if (r.older !== "unchanged") older = r.older === "available";
    // Until a tail page or the last page of a catch-up has come, live passes a null cursor and
    // claims no baseline.
    const authoritative = payload.direction === "tail" || (payload.direction === "after" && !payload.hasNewer);
    // A page of older items leaves this flag as it was, unless its commit is a discard.
    if (r.commit === "discard" || payload.direction !== "before") newer = payload.hasNewer;
    if (authoritative) synced = true;
    effects.push(...r.sideEffects.map((e) => e.cursor));
    return payload;
  }
  function catchUp() {
    // Drawn before the range is looked at, so every catch-up uses up one number. Half of them page
    // on until nothing newer is left; the others give up after a first page that has more behind
    // it, and load the tail as a forced reset.
    const jumps = pick(2) === 0;
    if (!range) return void fetch({ direction: "tail" }, !synced);
    let page = fetch({ direction: "after", cursor: { epoch: range.epoch, seq: range.endSeq } }, !synced);
    while (page.hasNewer && page.direction === "after") {
      if (jumps) {
        fetch({ direction: "tail" }, false, true);
        return;
      }
      page = fetch({ direction: "after", cursor: page.endCursor! }, !synced);
    }
  }
  for (let k = pick(30); k > 0; k -= 1)
    timeline.append({ item: nextItem(), timestamp: new Date(n).toISOString(), turnId: "t" });
  catchUp();
  for (let step = 0; step < 60; step += 1) {
    const k = pick(20);
    if (k < 14) {
      const batch: LiveTimelineEvent[] = [];
      for (let c = 1 + pick(4); c > 0; c -= 1) {
        const item = nextItem();
        const timestamp = new Date(n);
        const position = timeline.append({ item, timestamp: timestamp.toISOString(), turnId: "t" });
        log(`${position.seq} ${JSON.stringify(item).slice(0, 70)} ${online ? "" : "lost"}`);
        // What is appended while offline reaches the timeline but not the client, so only a later
        // fetch can bring it.
        if (online)
          batch.push({ event: { type: "timeline", provider: "codex", item, turnId: "t" }, timestamp, ...position });
      }
      live(batch);
    } else if (k < 16) {
      if (online) online = false;
      else {
        online = true;
        if (pick(3) === 0) {
          // a restart of the app: the device's own copy is painted
          log("restart");
          // The head is folded into the tail and range is not cleared, so the client starts with
          // old content that is no longer a baseline. The next item then arrives live before the
          // catch-up, which is the order under test.
          if (synced) ((tail = [...tail, ...head]), (head = []));
          synced = false;
          newer = false;
          const item = nextItem();
          const timestamp = new Date(n);
          const position = timeline.append({ item, timestamp: timestamp.toISOString(), turnId: "t" });
          log(`${position.seq} ${JSON.stringify(item).slice(0, 70)} unbased`);
          live([{ event: { type: "timeline", provider: "codex", item, turnId: "t" }, timestamp, ...position }]);
        }
        catchUp();
      }
    } else if (k < 18 && range && online && older) {
      fetch({ direction: "before", cursor: { epoch: range.epoch, seq: range.startSeq } });
    } else if (process.env.JUMPS && k === 18 && range && online && synced) {
      const seq = 1 + pick(timeline.rows.length);
      fetch({ direction: "before", cursor: { epoch: timeline.epoch, seq: seq + 4 }, mergeWindow: true });
    }
    // The list is emptied before the first fetch, so cursors that these fetches add wait for a
    // later round. The limit replaces the usual 6 and exceeds what a run can append: at most 29 +
    // 60 × 4 = 269 items.
    for (const e of effects.splice(0))
      fetch({ direction: "after", cursor: { epoch: e.epoch, seq: e.endSeq }, limit: 1000 });
  }
  if (!online) {
    online = true;
    catchUp();
    for (const e of effects.splice(0))
      fetch({ direction: "after", cursor: { epoch: e.epoch, seq: e.endSeq }, limit: 1000 });
  }
  // Older pages are loaded to the start, since the expected reading is not built from the client's
  // range. The guard ends the run if older never turns false.
  for (let guard = 0; older && guard < 100; guard += 1)
    fetch({ direction: "before", cursor: { epoch: range!.epoch, seq: range!.startSeq } });
  const whole = timeline.page({ direction: "tail" });
  const expected = hydrateTimelineUnits(
    readTimelineUnits({ requestId: "", agentId: "a", agent: null, error: null, ...whole } as TimelinePage),
    timeline.epoch,
  );
  // Repeated ids are checked apart from the text, because show would join two neighbouring pieces
  // with the same id and hide them.
  const ids = [...tail, ...head].map((i) => i.id);
  log(JSON.stringify(range));
  return {
    shown: show([...tail, ...head]),
    expected: show(expected),
    twice: ids.filter((id, i) => ids.indexOf(id) !== i),
  };
}

test("explore", async () => {
  let failed = 0;
  const first: string[] = [];
  const brief: string[] = [];
  for (let seed = 1; seed <= 1500; seed += 1) {
    const lines: string[] = [];
    const { shown, expected, twice } = await run(seed, (l) => lines.push(l));
    if (JSON.stringify(shown) !== JSON.stringify(expected) || twice.length) {
      failed += 1;
      const at = expected.findIndex((line, i) => line !== shown[i]);
      brief.push(
        `seed ${seed} twice ${twice} | ${JSON.stringify(shown.slice(Math.max(0, at - 1), at + 3))} | ${JSON.stringify(expected.slice(Math.max(0, at - 1), at + 3))}`,
      );
      if (first.length === 0 || lines.length < first.length) {
        first.splice(
          0,
          Infinity,
          ...lines,
          `seed ${seed}`,
          "shown    " + JSON.stringify(shown),
          "expected " + JSON.stringify(expected),
          "twice " + twice,
        );
      }
    }
  }
  writeFileSync("/tmp/s2/out", first.join("\n"));
  console.log(failed, "failed\n" + brief.slice(0, 25).join("\n"));
  expect(failed).toBe(0);
}, 60000);
