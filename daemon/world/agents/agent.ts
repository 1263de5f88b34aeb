import { rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { newId } from "../../../src/base/random.ts";
import type { AgentRewindMode } from "../../../src/protocol/agent-messages.ts";
import type { AgentPermissionResponse } from "../../../src/protocol/agent-permissions.ts";
import type { ActiveTurnBehavior, AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import { withComments } from "../../../src/protocol/review-comments.ts";
import { AgentRecord, type AgentFile, type AgentHost } from "./agent-record.ts";
import { AgentTimeline } from "./agent-timeline.ts";
import { describeUndecidedPlans } from "./describe-question.ts";
import { titleFrom, titleFromAttached } from "./new-agent.ts";
import { Turn, TurnFailure, TurnStopped, type Script } from "./turn.ts";
import { UnheardPrompts, type Prompt } from "./unheard-prompts.ts";
import { estimateUsage } from "./usage.ts";

export type ChooseScript = (prompt: Prompt, agent: Agent) => Script;

const atRest = { activeTurn: null, pendingPermissions: [] };

/** An agent at work: it takes prompts, one turn at a time. */
export class Agent extends AgentRecord {
  readonly #chooseScript: ChooseScript;
  #turn: Turn | undefined;
  #performing = Promise.resolve();

  static async open(host: AgentHost, saved: AgentFile, chooseScript: ChooseScript): Promise<Agent> {
    const timeline = new AgentTimeline(join(host.folder, "timeline.jsonl"), saved.agent.provider, host.lostPowerAt);
    const unheard = await UnheardPrompts.open(join(host.folder, "unheard"));
    const agent = new Agent(host, saved, timeline, unheard, chooseScript);
    const isAsRead =
      unheard.all.length > 0 && saved.readLength === timeline.fileLength && saved.readUnheard === unheard.last;
    if (!isAsRead) agent.#forgetUnsaid(saved.readLength === undefined);
    if (!isAsRead && unheard.all.length > 0) agent.#tellOfStopped(unheard.countUntoldStops(timeline.maxSeq));
    agent.subagents.restore(saved.subagents, host.pace.now());
    agent.#takeUpWork(isAsRead);
    if (!isAsRead && unheard.all.length > 0) agent.noteRead();
    return agent;
  }

  private constructor(
    host: AgentHost,
    saved: AgentFile,
    timeline: AgentTimeline,
    unheard: UnheardPrompts,
    chooseScript: ChooseScript,
  ) {
    super(host, saved, timeline, unheard);
    this.#chooseScript = chooseScript;
  }

  /** The last thing that it said, whole. */
  get lastMessage(): string | null {
    const last = this.timeline.entries.findLast(({ item }) => item.type === "assistant_message")?.item;
    return last && "text" in last ? last.text : null;
  }

  /**
   * Resolves when the agent has the prompt for good, whatever becomes of the daemon. What the agent is at is dropped for
   * it, or taken further with "steer". A client that does not know what became of a message sends it again: an agent
   * that has had it goes on with what it is at. One that was archived while the message was on its way does not take it:
   * it would be at work where nobody sees it.
   */
  async prompt(prompt: Prompt, behavior: ActiveTurnBehavior = "interrupt"): Promise<void> {
    const { clientMessageId, messageId = newId() } = prompt;
    if (clientMessageId === undefined || !this.timeline.hasHadMessage(clientMessageId)) {
      if (this.snapshot.archivedAt) throw new Error("This agent is archived.");
      this.#take({ ...prompt, messageId }, behavior);
    }
    await this.written;
  }

  /** Resolves when the agent has taken the answer up. */
  async answer(requestId: string, response: AgentPermissionResponse): Promise<void> {
    if (!this.#turn) throw new Error("The agent no longer waits for an answer.");
    // A program that wants leave only gets to hear which of its own answers was chosen, and would do what it has asked for.
    const isQuestion = this.snapshot.pendingPermissions.some(({ id, kind }) => id === requestId && kind === "question");
    const wantsLeave = !this.isScripted && !isQuestion;
    if (wantsLeave && response.behavior === "allow" && (response.updatedInput || response.updatedPermissions?.length))
      throw new Error("This agent can only be allowed what it has asked for, as it stands.");
    if (this.#turn.listensAfterMs > 0) await this.#turn.pause(this.#turn.listensAfterMs);
    this.#turn.answer(requestId, response);
    if (response.behavior === "deny" && response.interrupt) this.stop("Stopped by the user");
  }

  /**
   * For the agent's person. Ends what it is at. What it was told meanwhile, and could not hear, it hears now. Where it has
   * not begun yet, it does not begin now either: with the next message it hears that this was stopped.
   */
  stop(reason: string): void {
    if (this.#turn && !this.#endTurnEarly(reason)) this.#stopUnheard();
  }

  /** Gives whether the agent begins with what it was told meanwhile. */
  #endTurnEarly(reason: string): boolean {
    const goesOn = this.#turn?.keepsWaiting ?? false;
    this.cancel(reason);
    if (goesOn) this.#begin(this.#startTurn());
    return goesOn;
  }

  #stopUnheard(): void {
    this.#tellOfStopped(this.unheard.stop(this.timeline.maxSeq));
  }

  #tellOfStopped(count: number): void {
    if (count === 0) return;
    const message =
      count === 1
        ? "Stopped before the agent had heard this message. It will not act on it."
        : `Stopped before the agent had heard the last ${count} messages. It will not act on them.`;
    this.note({ type: "notification", level: "info", message });
  }

  /** For an agent that speaks up again after its turn seemed to be over. */
  goOn(script: (turn: Turn) => Promise<void>): void {
    if (this.#turn) return;
    const turn = this.#startTurn();
    turn.noteBegun();
    this.#performing = this.#perform(turn, script(turn));
  }

  cancel(reason: string): void {
    if (!this.#turn) return;
    const { id: turnId } = this.#turn;
    this.#turn.cancel();
    this.#endTurn({ status: "idle" });
    this.tell({ type: "turn_canceled", provider: this.snapshot.provider, turnId, reason });
  }

  /** Stops it, and puts it away. Where the disk is full, it goes on with what it is at. */
  async archive(archivedAt: string): Promise<void> {
    const isOpen = !this.snapshot.archivedAt;
    if (isOpen) await this.write();
    if (this.#turn) {
      this.cancel("The agent was archived");
      this.#stopUnheard();
    }
    if (isOpen) await this.changeForGood({ archivedAt, requiresAttention: false });
  }

  /** For the daemon's end. At its next start the agent says that its turn was cut off. */
  async halt(): Promise<void> {
    this.#turn?.cancel();
    this.unheard.close();
    await this.#performing;
    await this.written;
  }

  /** Takes the agent back to before one of the user's messages: what was said since then, what it did to files, or both. */
  async rewind(messageId: string, mode: AgentRewindMode): Promise<void> {
    if (!this.snapshot.capabilities.supportsRewindBoth) throw new Error("This agent can't be taken back.");
    const row = this.timeline.rows.find(({ item }) => item.type === "user_message" && item.messageId === messageId);
    if (!row) throw new Error("There is no such message in this conversation.");
    this.cancel("Taken back to an earlier message");
    const undone = this.changedFiles.filter(({ seq }) => seq >= row.seqStart);
    if (mode !== "conversation") {
      for (const { path, before } of undone.toReversed()) {
        if (before === null) await rm(path, { force: true });
        else await writeFile(path, before);
      }
    }
    // Only now: when a file can't be written, the next try needs to know of all.
    this.changedFiles = this.changedFiles.filter((file) => !undone.includes(file));
    if (mode !== "files") {
      this.replaceTimeline(row.seqStart);
      this.#endCalls(); // The message may have been said while they ran, and their end is cut off.
    }
    this.change({ status: "idle" });
    await this.written;
  }

  /** Keeps the timeline up to a row, or all of it, in a new epoch. */
  replaceTimeline(beforeSeq?: number): void {
    this.timeline.cut(beforeSeq);
    this.#forgetUnsaid();
    this.host.tell({ kind: "replacement", epoch: this.timeline.epoch });
  }

  #take(prompt: Prompt, behavior: ActiveTurnBehavior): void {
    const earlier = prompt.attachments?.find((file) => file.type === "text" && file.contextKind === "chat_history");
    if (earlier?.type === "text") this.keepEarlier(earlier.text);
    this.unheard.add(prompt);
    if (behavior === "interrupt") this.cancel("Interrupted by a new message");
    const joined = this.#turn;
    const turn = joined ?? this.#startTurn();
    const { text, attachments, messageId, clientMessageId } = prompt;
    const item = { type: "user_message" as const, text: withComments(text, attachments), messageId, clientMessageId };
    try {
      this.record(item, turn.id);
    } catch (error) {
      this.unheard.remove(prompt);
      if (!joined) this.cancel("The message could not be written down");
      throw error;
    }
    const title = this.snapshot.title ?? titleFrom(text) ?? titleFromAttached(prompt);
    this.change({ title, lastUserMessageAt: this.pace.now().toISOString() });
    if (joined) joined.passOn();
    else this.#begin(turn);
  }

  #begin(turn: Turn): void {
    this.#performing = this.#perform(turn);
  }

  /**
   * Drops prompts that the conversation does not show as said: the daemon may have ended before they were written
   * there, or the conversation was cut since. An older version may have gone on with it, and leaves the files of what its
   * agent hears: there the prompts before one that was heard are dropped, too.
   */
  #forgetUnsaid(isFromOlder = false): void {
    const { all } = this.unheard;
    if (all.length === 0) return;
    const said = this.timeline.rows.flatMap(({ item }) => (item.type === "user_message" ? [item.messageId] : []));
    const isHeard = (id: string | undefined) => all.every(({ messageId }) => messageId !== id);
    const last = new Set(isFromOlder ? said.slice(said.findLastIndex(isHeard) + 1) : said);
    for (const prompt of all) if (!last.has(prompt.messageId)) this.unheard.remove(prompt);
  }

  #startTurn(): Turn {
    const turn = new Turn(this);
    this.#turn = turn;
    const { provider } = this.snapshot;
    const activeTurn = { turnId: turn.id, startedAt: this.pace.now().toISOString() };
    this.change({ status: "running", activeTurn, requiresAttention: false, attentionReason: null });
    this.tell({ type: "turn_started", provider, turnId: turn.id });
    return turn;
  }

  /** `begun` is what the agent is at before it hears the first prompt. */
  async #perform(turn: Turn, begun?: Promise<void>): Promise<void> {
    try {
      if (begun) await begun;
      for (let prompt = turn.next; prompt && !turn.signal.aborted; prompt = turn.next)
        await this.#chooseScript(prompt, this)(turn, prompt);
      if (!turn.signal.aborted) this.#complete(turn);
    } catch (error) {
      if (turn.signal.aborted) return;
      if (!(error instanceof TurnStopped)) return this.#fail(turn, error);
      this.#endTurnEarly(error.message);
      // It belongs to no turn: that has ended with what was cut off.
      this.note({ type: "notification", level: "info", message: error.message });
    }
  }

  #complete({ id: turnId, usage: reported }: Turn): void {
    const { provider, lastUsage } = this.snapshot;
    const usage = reported ?? estimateUsage(this.timeline.entries, lastUsage);
    this.#endTurn({ status: "idle", lastUsage: usage, lastError: undefined });
    this.tell({ type: "turn_completed", provider, turnId, usage });
    this.callForAttention("finished", this.lastMessage ?? "Finished");
  }

  #fail({ id: turnId }: Turn, failure: unknown): void {
    const error = toErrorMessage(failure);
    const { code, diagnostic }: Partial<TurnFailure> = failure instanceof TurnFailure ? failure : {};
    if (!(failure instanceof TurnFailure)) console.error(`[Agent] ${this.id}:`, failure);
    this.note({ type: "error", message: error }, turnId);
    this.#endTurn({ status: "error", lastError: error });
    this.tell({ type: "turn_failed", provider: this.snapshot.provider, turnId, error, code, diagnostic });
    this.callForAttention("error", error);
  }

  #endTurn(change: Partial<AgentSnapshotPayload>): void {
    this.#turn = undefined;
    this.change({ ...atRest, ...this.#withoutQuestion, ...change });
  }

  /**
   * For an agent that the daemon's end has cut off. All others are left on the disk, also those whose timeline is as it was
   * when it was last read for this.
   */
  #takeUpWork(isAsRead: boolean): void {
    const { activeTurn, lastUserMessageAt } = this.snapshot;
    const knownUntil = lastUserMessageAt ?? "";
    // The timeline is searched only at its file's end, where a long prompt can be missed. But the agent has not heard
    // such a prompt yet, so it is among the unheard ones.
    const mayBeUnknown = !isAsRead && (this.unheard.all.length > 0 || this.timeline.mayHavePromptAfter(knownUntil));
    if (!activeTurn && !mayBeUnknown) return;
    const promptedAt = this.timeline.rows.findLast(({ item }) => item.type === "user_message")?.timestamp ?? null;
    // The daemon may have ended after a prompt was in the timeline, and before the agent's record knew of it.
    const isUnknown = promptedAt !== null && promptedAt > knownUntil;
    if (activeTurn || isUnknown) this.#tellOfRestart(promptedAt);
  }

  #endCalls(): void {
    for (const { item, turnId } of this.timeline.describeCutOff()) this.note(item, turnId);
  }

  #tellOfRestart(lastUserMessageAt: string | null): void {
    // A daemon that was killed has not said so itself.
    this.#endCalls();
    for (const plan of describeUndecidedPlans(this.snapshot.pendingPermissions)) this.note(plan);
    const message = "The host was restarted while this agent was at work. Send a message to go on.";
    this.note({ type: "notification", level: "warning", message });
    this.change({ ...atRest, status: "idle", lastUserMessageAt });
    this.callForAttention("error", message);
  }

  /** A question ends with its turn, and so does its call for attention. */
  get #withoutQuestion(): Partial<AgentSnapshotPayload> {
    return this.snapshot.attentionReason === "permission" ? { requiresAttention: false, attentionReason: null } : {};
  }
}
