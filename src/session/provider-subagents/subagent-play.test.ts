/*
 * Plays random conversations between a host and the store that shows a subagent's timeline, then
 * checks that both hold the same. A seed decides each step: the host works, messages arrive, the
 * observer comes and goes, the line is cut or the host begins anew. Updates and page answers share
 * one queue, `line`, and reach the store only when `deliver` takes them from its front. After the
 * steps, `settle` lets everything arrive, and `compare` looks at the newest part and then at the
 * whole, once the older pages are fetched.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../client/daemon-client.ts";
import { DaemonConnectionError } from "../../client/errors.ts";
import { createDeferred } from "../../base/deferred.ts";
import type { AgentTimelineItem } from "../../protocol/timeline-items.ts";
import { createDice } from "../../../tests/fakes/dice.ts";
import { PlayedTimeline } from "../../../tests/fakes/played-timeline.ts";
import { findDifference } from "../../../tests/fakes/shown-conversation.ts";
import { planTimelineOlderFetch, type TimelineFetchPlan } from "../timeline/timeline-fetch-plans.ts";
import { observeProviderSubagentTimeline } from "./fetch-provider-subagents.ts";
import { providerSubagentKey, providerSubagentStore } from "./provider-subagent-store.ts";
import type { ProviderSubagentPage, ProviderSubagentUpdate } from "./subagent-timeline.ts";

const PLAYS = Number(process.env["TIMELINE_PLAYS"] ?? 300);
/**
 * A failure names its seed: with `TIMELINE_SEED` set to that and `TIMELINE_PLAYS` to 1, only that
 * play runs.
 */
const FIRST_SEED = Number(process.env["TIMELINE_SEED"] ?? 1);

const ids = { parentAgentId: "p", subagentId: "c" };
const provider = "codex";
const timestamp = "2026-01-01T00:00:00Z";
const readTimeline = () => providerSubagentStore.getState().timelines.get(providerSubagentKey("s", "p", "c"));

/** A subagent's conversation over a line to a host that is played. What is sent arrives when the play says so. */
async function play(seed: number, log: string[]): Promise<string | undefined> {
  const { roll, pick } = createDice(seed);
  const { applyUpdate, replaceTimeline } = providerSubagentStore.getState();
  const host = new PlayedTimeline();
  host.listsEachNumber = roll(3) === 0;
  // In some plays the pages lack their cursors, so that `readCursors` has to work them out from
  // the rows. Pages of older entries carry them in every play.
  const tellsPart = roll(2) > 0;
  let line: { arrive: () => void; lose: () => void }[] = [];
  let stop: (() => void) | undefined;
  let calls: string[] = [];

  const fetchPage: DaemonClient["fetchProviderSubagentTimeline"] = (_parent, _id, plan) => {
    const answer = createDeferred<ProviderSubagentPage>();
    // The host answers at the time of the request, though the page arrives later: what it appends
    // in between is not in the page and follows it on the line.
    const { entries, startCursor, endCursor, ...page } = host.answer("c", plan as TimelineFetchPlan);
    const rows = entries.map((row) => ({ ...row, seq: row.seqEnd }));
    const part = tellsPart || plan?.direction === "before" ? { startCursor, endCursor } : {};
    line.push({
      arrive: () => answer.resolve({ ...page, ...ids, ...part, provider, projection: "projected", rows }),
      lose: () => answer.reject(new DaemonConnectionError("Gone")),
    });
    return answer.promise;
  };
  const observe = () => {
    const client = { fetchProviderSubagentTimeline: fetchPage };
    // While one observer runs, a second call changes nothing.
    stop ??= observeProviderSubagentTimeline({ client, serverId: "s", ...ids, limit: 40, reportError() {} });
  };
  const leave = () => {
    stop?.();
    stop = undefined;
  };
  const cutLine = () => {
    leave();
    // Lost requests reject, while lost updates vanish without a trace, so only a later page can
    // make up for them.
    for (const { lose } of line.splice(0)) lose();
  };
  const send = (update: ProviderSubagentUpdate) =>
    line.push({ arrive: () => applyUpdate("s", update), lose: () => {} });
  const tell = (item: AgentTimelineItem) => {
    const { seq } = host.append(item);
    log.push(`host ${seq} ${JSON.stringify("text" in item ? item.text : item)}`);
    send({ kind: "timeline", ...ids, provider, item, timestamp, seq, epoch: host.epoch });
  };
  const report = (callId: string, status: "running" | "completed") =>
    tell({ type: "tool_call", callId, name: "Bash", detail: { type: "shell", command: "ls" }, status, error: null });
  const work = () => {
    const chance = roll(14);
    if (chance < 8) tell({ type: "assistant_message", text: pick(["ha ", "  ", `w${host.rows.length} `]) });
    else if (chance < 10) tell({ type: "reasoning", text: "hm " });
    else if (chance < 12) {
      calls.push(`call ${host.rows.length}`);
      report(calls.at(-1)!, "running");
    } else if (chance < 13) {
      const ended = calls.shift();
      if (ended) report(ended, "completed");
    } else {
      const status = pick(["running", "completed"] as const);
      log.push(status);
      const texts = { title: null, description: null, toolCallId: null, createdAt: timestamp, updatedAt: timestamp };
      send({ kind: "upsert", subagent: { id: "c", parentAgentId: "p", provider, status, ...texts } });
    }
  };
  const deliver = async (count: number) => {
    log.push(`${count} arrive of ${line.length}`);
    // `splice` takes these out first; what is sent in answer to them waits for the next delivery.
    for (const { arrive } of line.splice(0, count)) arrive();
    // Lets the promise callbacks of the pages run before the next step.
    await vi.advanceTimersByTimeAsync(0);
  };
  const fetchOlder = () => {
    const { cursor, hasOlder } = readTimeline() ?? {};
    // A page before something that is gone already would tell of the new beginning once more, and late.
    if (!cursor || !hasOlder || cursor.epoch !== host.epoch) return false;
    log.push(`older than ${cursor.startSeq}`);
    const { direction, cursor: before, limit } = planTimelineOlderFetch({ epoch: cursor.epoch, seq: cursor.startSeq });
    // Goes past the observer, straight to the store. A cut line rejects the request, which is no
    // fault here.
    void fetchPage("p", "c", { direction, cursor: before, limit }).then(
      (page) => replaceTimeline("s", page),
      () => {},
    );
    return true;
  };
  const settle = async () => {
    observe();
    // Ends after three rounds in a row that leave the line empty. Anything newly sent sets the
    // count back to 0, so retries within 30 seconds are waited for.
    for (let quiet = 0; quiet < 3; quiet = line.length > 0 ? 0 : quiet + 1) {
      await deliver(line.length);
      await vi.advanceTimersByTimeAsync(30_000);
    }
  };
  const compare = () => {
    const { tail = [], head = [], cursor } = readTimeline() ?? {};
    return findDifference({ items: [...tail, ...head], range: cursor }, host);
  };

  for (let before = pick([0, 5, 90]); before > 0; before -= 1) work();
  // Drops the updates of the work so far, so that this beginning can only come by page.
  line = [];
  for (let step = 0; step < 60; step += 1) {
    const chance = roll(100);
    if (chance < 50) work();
    else if (chance < 75) await deliver(1 + roll(6));
    else if (chance < 82) observe();
    else if (chance < 86) leave();
    else if (chance < 90) fetchOlder();
    else if (chance < 94) {
      log.push("line is cut");
      cutLine();
      for (let missed = pick([0, 3, 60]); missed > 0; missed -= 1) work();
      line = [];
    } else if (chance < 96 && host.rows.length > 0) {
      log.push("host begins anew");
      cutLine();
      // Calls from before the rewind must not be reported as completed after it.
      calls = [];
      host.rewind(1 + roll(host.rows.length));
    } else await vi.advanceTimersByTimeAsync(1000);
  }
  await settle();
  if (host.rows.length === 0) return undefined;
  const fault = compare();
  if (fault) return `at the end, ${fault}`;
  for (let pages = 0; fetchOlder(); pages += 1) {
    // `pages` counts from 0, so the 22nd successful request gives up.
    if (pages > 20) return "earlier messages never end";
    await settle();
  }
  leave();
  return compare();
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test(`${PLAYS} random plays of a subagent end with what the host holds`, { timeout: 600_000 }, async () => {
  for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed += 1) {
    // The plays share one store; `true` replaces its state instead of merging, so nothing is left
    // of the previous seed.
    providerSubagentStore.setState(providerSubagentStore.getInitialState(), true);
    const log: string[] = [];
    const fault = await play(seed, log);
    expect(fault, `Seed ${seed}:\n${log.join("\n")}`).toBeUndefined();
  }
});
