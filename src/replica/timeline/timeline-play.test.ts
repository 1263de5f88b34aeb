/*
 * Plays random histories between the app's timeline owner and a played host, and compares what the
 * session store ends up with against the host's rows. A play draws its choices from a dice made
 * with its seed. Events, pages and confirmations wait on one line until a step delivers or loses
 * them. After the steps the play settles, compares, reads all earlier pages and compares again.
 * Timers are faked, so time passes only where a play advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDeferred, type Deferred } from "@/base/deferred";
import { DaemonConnectionError } from "@/client/errors";
import type { AgentTimelineItem } from "@/protocol/timeline-items";
import type { StoredTimeline } from "@/replica/cache/stored-timeline";
import { deserializeTimeline, serializeTimeline } from "@/replica/cache/stored-timeline";
import { createMessageSubmissionWriter } from "@/session/sending/message-submission-writer";
import { selectOldestHeld } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { createViewedTimelineOwner } from "@/session/timeline/create-viewed-timeline-owner";
import {
  planTimelineOlderFetch,
  planTimelinePromptJump,
  planTimelineTailFetch,
  type TimelineFetchPlan,
} from "@/session/timeline/timeline-fetch-plans";
import type { TimelinePage } from "@/session/timeline/timeline-page";
import type { ViewedTimelineOwner } from "@/session/timeline/viewed-timeline-owner";
import { createUserMessage } from "@/session/timeline/user-message";
import { createDice } from "../../../tests/fakes/dice";
import { PlayedTimeline, type PlayedRow } from "../../../tests/fakes/played-timeline";
import { findDifference } from "../../../tests/fakes/shown-conversation";
import { createTimelineReplica } from "./timeline-replica";

/**
 * To repeat a failed play alone, set TIMELINE_SEED to the seed in its message and TIMELINE_PLAYS
 * to 1.
 */
const PLAYS = Number(process.env["TIMELINE_PLAYS"] ?? 300);
const FIRST_SEED = Number(process.env["TIMELINE_SEED"] ?? 1);
const STEPS = 60;

const [serverId, agentId] = ["s", "a"];
/**
 * Events and prompts made here all carry this one time, so it cannot tell their order.
 */
const timestamp = new Date(0);

/** The app on a device, over a line to a host that is played. What the host sends arrives when the play says so. */
class Play {
  /**
   * The order of rolls is part of a play: one roll more or less changes what follows under the
   * same seed.
   */
  readonly #dice: ReturnType<typeof createDice>;
  readonly steps: string[] = [];
  readonly #host = new PlayedTimeline();
  /** A third of all hosts name no messages. */
  readonly #hasMessageIds: boolean;
  /** How the host's timeline names a prompt: older ones know it by the client's id alone, or by nothing but its text. */
  readonly #promptEcho: "both ids" | "message id" | "text";
  /** Some lines bring pages late, after events that came to be later. */
  readonly #keepsOrder: boolean;
  #owner!: ViewedTimelineOwner;
  /**
   * What the device has written, as JSON text. It outlives a reload, while the session does not.
   */
  #stored: string | undefined;
  #isConnected = true;
  /** What is on its way to the app. */
  #line: { isPage: boolean; arrive: () => void; lose: () => void }[] = [];
  /**
   * True from the owner's call to `observe` until the line changes or the app reloads. What the
   * host does meanwhile without it is not sent, and can reach the app through pages alone.
   */
  #isFollowed = false;
  /**
   * Calls that have not ended, each with the turn it began in.
   */
  #running: { callId: string; turnId: string }[] = [];
  #turn = 0;
  #message = 0;
  /**
   * Goes on through reloads, so that no client message id comes twice in a play.
   */
  #prompts = 0;
  /** The host has them, but has not said so. */
  #unanswered: string[] = [];

  constructor(seed: number) {
    this.#dice = createDice(seed);
    this.#hasMessageIds = this.#dice.roll(3) > 0;
    this.#keepsOrder = this.#dice.roll(3) > 0;
    this.#host.listsEachNumber = this.#dice.roll(3) === 0;
    // "both ids" is listed twice to come up twice as often as each of the others.
    this.#promptEcho = this.#dice.pick(["both ids", "both ids", "message id", "text"]);
  }

  async run(): Promise<void> {
    sessionStore.getState().initializeSession(serverId, null);
    // Work from before the app opens. Nobody follows yet, so these rows are never sent as events.
    const before = this.#dice.pick([0, 0, 5, 90]);
    for (let count = 0; count < before; count += 1) this.#work();
    this.#open();
    for (let step = 0; step < STEPS; step += 1) await this.#step();
    await this.#settle();
    this.#compare("at the end");
    await this.#readAll();
    this.#compare("with all earlier messages");
    this.#owner.dispose();
    sessionStore.getState().clearSession(serverId);
  }

  #log(step: string): void {
    this.steps.push(step);
  }

  /**
   * One roll picks the kind of step, and the bounds are running sums: 0 to 39 is work, 40 to 69
   * delivers one to six entries, 70 to 76 sends a prompt. A step that lacks what it needs, such as
   * a jump without prompts, does nothing.
   */
  async #step(): Promise<void> {
    const roll = this.#dice.roll(100);
    if (roll < 40) this.#work();
    else if (roll < 70) this.#deliver(1 + this.#dice.roll(6));
    else if (roll < 77) this.#sendPrompt();
    else if (roll < 81) this.#acceptPrompt();
    else if (roll < 85) this.#setConnected(!this.#isConnected);
    else if (roll < 88) {
      const session = sessionStore.getState().sessions.get(serverId);
      const main = session?.agentTimelineCursor.get(agentId);
      // Before what is read after a jump, or before the newest part.
      const oldest = this.#dice.roll(2) ? selectOldestHeld(session, agentId) : main && { ...main, seq: main.startSeq };
      if (oldest) this.#fetch("older", planTimelineOlderFetch({ epoch: oldest.epoch, seq: oldest.seq }));
    } else if (roll < 90) {
      const prompts = this.#host.rows.filter(({ item }) => item.type === "user_message");
      const { epoch } = this.#host;
      if (prompts.length > 0) this.#fetch("jump", planTimelinePromptJump({ epoch, seq: this.#dice.pick(prompts).seq }));
    } else if (roll < 93) this.#reopenTab();
    else if (roll < 95) this.#reload();
    else if (roll < 97) this.#rewind();
    else await vi.advanceTimersByTimeAsync(this.#dice.pick([20, 100, 2000]));
    // Even with 0 this lets settled promises run on, which the owner needs to take in a page that
    // has arrived.
    await vi.advanceTimersByTimeAsync(this.#dice.pick([0, 0, 50]));
  }

  /** The agent does something. */
  #work(): void {
    const turnId = `turn ${this.#turn}`;
    const roll = this.#dice.roll(22);
    // Most words repeat, so two rows of equal text are both real, and dropping one as a repetition
    // would show in the comparison.
    const word = this.#dice.pick(["ha ", "ha ", "| ", "  ", `w${this.#host.rows.length} `]);
    if (roll < 10) this.#tell(this.#say(word), turnId);
    else if (roll < 12) {
      // Another message within the same turn. Only the message id shows it, so the items of a host
      // without ids bear no sign of it.
      this.#message += 1;
      this.#tell(this.#say(word), turnId);
    } else if (roll < 14) this.#tell({ type: "reasoning", text: `hm${word}` }, turnId);
    else if (roll < 16) {
      const callId = `call ${this.#host.rows.length}`;
      this.#running.push({ callId, turnId });
      this.#tell(call(callId, "running"), turnId);
    } else if (roll < 17) {
      // Tools that write much are reported again and again.
      const reported = Array.from({ length: this.#dice.roll(4) }, () => this.#running.slice(-2)).flat();
      // A call may outlast its turn, so the report names the turn it began in and not the current
      // one.
      for (const { callId, turnId: ownTurnId } of reported) this.#tell(call(callId, "running"), ownTurnId);
    } else if (roll < 18) {
      // With nothing running the roll is made among one, the splice yields nothing, and no end is
      // told.
      const ended = this.#running.splice(this.#dice.roll(this.#running.length || 1), 1)[0];
      if (ended) this.#tell(call(ended.callId, "completed"), ended.turnId);
    } else if (roll < 19) {
      // There are just two ids, so later rows often repeat one with other data.
      const item = { type: "plugin", id: `${this.#dice.roll(2)}`, pluginId: "p", kind: "k", version: 1 } as const;
      this.#tell({ ...item, data: this.#host.rows.length }, undefined);
    } else if (roll < 20) {
      this.#tell({ type: "compaction", status: this.#dice.pick(["loading", "completed"]) }, turnId);
    } else if (roll < 21) {
      this.#tell({ type: "unreadable", told: { type: "later" } }, turnId);
    } else {
      this.#turn += 1;
      this.#message += 1;
      this.#log("turn ends");
      // The end of a turn gets no row and no seq. If the line loses it, no row stands in for it.
      this.#send({ event: { type: "turn_completed", provider: "codex", turnId }, timestamp });
    }
  }

  #say(text: string): AgentTimelineItem {
    return { type: "assistant_message", text, ...(this.#hasMessageIds && { messageId: `m${this.#message}` }) };
  }

  /**
   * The host appends first, which gives the row its seq; the event then carries that seq and the
   * host's epoch. The row is there for pages even if the event is never sent.
   */
  #tell(item: AgentTimelineItem, turnId: string | undefined): PlayedRow {
    const row = this.#host.append(item, turnId);
    this.#log(`host ${row.seq} ${JSON.stringify("text" in item ? item.text : item)}`);
    const event = { type: "timeline", provider: "codex", item, ...(turnId && { turnId }) } as const;
    this.#send({ event, seq: row.seq, epoch: this.#host.epoch, timestamp });
    return row;
  }

  #send(event: Parameters<ViewedTimelineOwner["enqueueStreamEvent"]>[1]): void {
    if (!this.#isConnected || !this.#isFollowed) return;
    const owner = this.#owner;
    // Nobody waits for an event, so losing it needs no answer, while a lost page or confirmation
    // has to reject its promise.
    this.#line.push({ isPage: false, arrive: () => owner.enqueueStreamEvent(agentId, event), lose: () => {} });
  }

  #deliver(count: number): void {
    this.#log(`${count} arrive of ${this.#line.length}`);
    for (let arrived = 0; arrived < count && this.#line.length > 0; arrived += 1) {
      // On a line that keeps no order, a page at the front may be overtaken by the first entry
      // that is no page. With page, page, event waiting, the event at place 2 arrives first. If
      // only pages wait, the search gives -1 and the front one is taken after all.
      const isLate = !this.#keepsOrder && this.#line[0]?.isPage === true && this.#dice.roll(2) > 0;
      const place = isLate ? this.#line.findIndex(({ isPage }) => !isPage) : 0;
      this.#line.splice(Math.max(0, place), 1)[0]?.arrive();
    }
  }

  #sendPrompt(): void {
    const clientMessageId = `c${(this.#prompts += 1)}`;
    // Equal texts are frequent, so where the host echoes nothing but the text, that does not tell
    // one prompt from another.
    const text = this.#dice.pick(["go on", "go on", `do ${clientMessageId}`]);
    const submission = createMessageSubmissionWriter(serverId);
    submission.begin(agentId, createUserMessage({ clientMessageId, text, timestamp }));
    this.#log(`send ${clientMessageId} ${text}`);
    // Without a line the prompt fails at once, and the host gets no row for it.
    if (!this.#isConnected) {
      submission.reject(agentId, clientMessageId);
      return;
    }
    // The echo goes over the line while the acceptance waits here for a step of its own, so either
    // may come first.
    this.#unanswered.push(clientMessageId);
    const ids = {
      "both ids": { clientMessageId, messageId: `${clientMessageId} at host` },
      "message id": { messageId: clientMessageId },
      text: {},
    }[this.#promptEcho];
    this.#tell({ type: "user_message", text, ...ids }, undefined);
  }

  #acceptPrompt(): void {
    const clientMessageId = this.#unanswered.shift();
    if (!clientMessageId) return;
    this.#log(`accepted ${clientMessageId}`);
    createMessageSubmissionWriter(serverId).accept(agentId, clientMessageId);
  }

  #setConnected(isConnected: boolean): void {
    if (this.#isConnected === isConnected) return;
    this.#log(isConnected ? "line is back" : "line is cut");
    this.#isConnected = isConnected;
    const lost = this.#line.splice(0);
    for (const { lose } of lost) lose();
    // Has to come before the owner is told: it may call `observe` as soon as it is connected, and
    // a later reset would switch that following off again.
    this.#isFollowed = false;
    this.#owner.setConnected(isConnected);
  }

  #fetch(name: string, plan: TimelineFetchPlan): void {
    this.#log(`${name} ${plan.direction} ${plan.cursor?.seq ?? ""}`);
    // Not awaited, as the page arrives in some later step. A rejection belongs to the play, since
    // the line may be cut meanwhile.
    this.#owner.fetchPage(agentId, plan).catch(() => {});
  }

  #reopenTab(): void {
    this.#log("tab closed and opened");
    this.#owner.replaceVisibleAgentIds("screen", []);
    this.#owner.replaceOpenTabAgentIds([]);
    // Half the time, entries arrive while the agent is in no open tab.
    if (this.#dice.roll(2)) this.#deliver(2);
    this.#owner.replaceVisibleAgentIds("screen", [agentId]);
  }

  #reload(): void {
    this.#log("reload");
    this.#owner.dispose();
    for (const { lose } of this.#line.splice(0)) lose();
    this.#isFollowed = false;
    // The submissions went with the session, so there is nothing left to accept.
    this.#unanswered = [];
    sessionStore.getState().clearSession(serverId);
    sessionStore.getState().initializeSession(serverId, null);
    this.#open();
  }

  #rewind(): void {
    const prompts = this.#host.rows.filter(({ item }) => item.type === "user_message");
    if (prompts.length === 0) return;
    const { seq } = this.#dice.pick(prompts);
    this.#log(`rewind to before ${seq}`);
    // The line is not emptied, so events and pages from before the rewind can still arrive after
    // it.
    this.#host.rewind(seq);
    // Otherwise a later report could bring back a call whose row the rewind took away.
    this.#running = [];
    this.#fetch("after rewind", planTimelineTailFetch());
  }

  #open(): void {
    const replica = createTimelineReplica({
      serverId,
      prepareAgent: async () => {},
      storage: {
        readTimeline: async () => (this.#stored ? deserializeTimeline(JSON.parse(this.#stored)) : undefined),
        commitTimeline: (_serverId, _agentId, timeline: StoredTimeline) => {
          // The device writes now and then, not each time.
          if (this.#dice.roll(3) === 0) this.#stored = JSON.stringify(serializeTimeline(timeline));
        },
      },
    });
    const pages = new Set<Deferred<TimelinePage>>();
    this.#owner = createViewedTimelineOwner({
      serverId,
      replica,
      replaceDemandedAgentIds() {},
      requestPage: (_agentId, plan) => {
        const answer = createDeferred<TimelinePage>();
        if (!this.#isConnected) return Promise.reject(new DaemonConnectionError("Gone"));
        pages.add(answer);
        // The page is filled when it is asked for, and only its arrival waits. Rows that are
        // appended in between are not in it and have to come as events or with another page.
        const page = this.#host.answer(agentId, plan);
        this.#line.push({
          isPage: true,
          arrive: () => answer.resolve(page),
          lose: () => answer.reject(new DaemonConnectionError("Gone")),
        });
        return answer.promise;
      },
      observe: () => {
        const ready = createDeferred();
        // Following starts with the call itself, so events told from now on line up behind the
        // confirmation.
        this.#isFollowed = true;
        this.#line.push({
          isPage: false,
          arrive: () => ready.resolve(),
          lose: () => ready.reject(new DaemonConnectionError("Gone")),
        });
        return { ready: ready.promise, release: async () => {} };
      },
      reportError() {},
      onCatchUpEnded() {},
    });
    sessionStore.getState().setViewedTimelineSync(serverId, this.#owner);
    this.#owner.replaceVisibleAgentIds("screen", [agentId]);
    // The line's state outlasts a reload, so a new owner may start without a connection.
    this.#owner.setConnected(this.#isConnected);
  }

  async #settle(): Promise<void> {
    this.#setConnected(true);
    while (this.#unanswered.length > 0) this.#acceptPrompt();
    // Ends after three rounds in a row that found the line empty. Any entry sets the count back to
    // 0, because a page that arrives can make the owner ask for the next.
    for (let quiet = 0; quiet < 3;) {
      quiet = this.#line.length > 0 ? 0 : quiet + 1;
      this.#deliver(this.#line.length);
      await vi.advanceTimersByTimeAsync(1000);
    }
  }

  async #readAll(): Promise<void> {
    // The limit turns paging that never ends into a failure. The range is read anew each time, as
    // every page that arrives may move its start.
    for (let pages = 0; pages < 20; pages += 1) {
      const session = sessionStore.getState().sessions.get(serverId)!;
      const range = session.agentTimelineCursor.get(agentId);
      if (!range || !session.agentTimelineHasOlder.get(agentId)) return;
      this.#fetch("older", planTimelineOlderFetch({ epoch: range.epoch, seq: range.startSeq }));
      await this.#settle();
    }
    throw new Error("Earlier messages never end");
  }

  #compare(when: string): void {
    const session = sessionStore.getState().sessions.get(serverId)!;
    const range = session.agentTimelineCursor.get(agentId);
    // The tail goes before the head, as the comparison is about order too.
    const items = [...(session.agentStreamTail.get(agentId) ?? []), ...(session.agentStreamHead.get(agentId) ?? [])];
    const difference = findDifference({ items, range }, this.#host);
    if (difference) throw new Error(`${when}, ${difference}`);
  }
}

/**
 * All calls share name and command, so `callId` alone tells them apart.
 */
function call(callId: string, status: "running" | "completed"): AgentTimelineItem {
  return { type: "tool_call", callId, name: "Bash", detail: { type: "shell", command: "ls" }, status, error: null };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test(
  `${PLAYS} random plays end with what the host holds: every word, in order, once`,
  { timeout: 600_000 },
  async () => {
    for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed += 1) {
      const play = new Play(seed);
      // Turns an error into its text, so that the expectation below can fail with the seed and the
      // steps beside it.
      const fault = await play.run().then(() => undefined, String);
      expect(fault, `Seed ${seed}:\n${play.steps.join("\n")}`).toBeUndefined();
    }
  },
);
