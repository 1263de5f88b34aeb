import type { PromptResponse, StopReason } from "@agentclientprotocol/sdk";
import { createDeferred } from "../../../src/base/deferred.ts";

/** In milliseconds: how long an agent may be silent that has answered one prompt, but not the others. */
const longestSilence = 4000;
/** The same when there is nothing more to come: after a stop, or once the agent says that it is at rest. */
const longestSilenceAtRest = 500;
/** The same for an agent that has spoken up again, and may never say that it is done. */
const longestSilenceAgain = 30_000;

/** What becomes of a prompt that comes while the agent is at work. */
interface Fate {
  /** The agent knows of it. */
  heard: () => void;
  /** The agent does not take it now, unless it has taken it in on the way. */
  refused: () => void;
}

const noFate: Fate = { heard() {}, refused() {} };

/**
 * The prompts that an agent has yet to answer. It can get more before it has answered the first of a turn. Some agents
 * answer each, one after another; others take some in on their way and answer fewer than they got, and not always the
 * latest: so answers are only counted, and silence tells when there are too few.
 */
export class OpenPrompts {
  readonly #isAsking: () => boolean;
  /** The prompts of this turn that have no answer yet, by their numbers. */
  readonly #open = new Map<number, Fate>();
  /** Of turns that are over. */
  readonly #lost = new Set<number>();
  #count = 0;
  /** How many there were when the agent was last refused something. */
  #countAtRefusal = 0;
  /** The agent has done something since it got the last one. */
  #hasWorked = false;
  #state: "under way" | "again" | "stopped" | "over" = "over";
  /** What the agent itself says of whether it is at work, if it has done so since it got the last one. */
  #isAtWork: boolean | undefined;
  #end = createDeferred<StopReason>();
  /** The answer to the latest of the prompts that have one says how the turn ends. */
  #answer: { number: number; reason: StopReason } | undefined;
  #silence: NodeJS.Timeout | undefined;

  /** `isAsking` tells whether the agent waits for a person. It may be silent for that long. */
  constructor(isAsking: () => boolean) {
    this.#isAsking = isAsking;
  }

  /** Resolves when the agent seems to be done with the turn, with how that has ended. */
  get ended(): Promise<StopReason> {
    return this.#end.promise;
  }

  /** Whether the agent itself says that it is at work. Most say nothing of that. */
  get isAtWork(): boolean {
    return this.#isAtWork ?? false;
  }

  /** Whether the agent has been told more than it is at. */
  get hasQueue(): boolean {
    return this.#open.size > (this.#state === "again" ? 0 : 1);
  }

  /** The turn is over, but the agent is at work by itself, or may come back to something that it has not answered. */
  get mayGoOn(): boolean {
    return this.#isAtWork ?? (this.#state === "over" && this.#lost.size > 0);
  }

  /** With "again" the agent goes on by itself. */
  begin(how: "under way" | "again" = "under way"): void {
    clearTimeout(this.#silence);
    this.#state = this.#isAtWork ? "again" : how;
    this.#end = createDeferred<StopReason>();
    this.#answer = undefined;
    if (how === "again") this.noteWork();
  }

  add(answer: Promise<PromptResponse>, fate = noFate): void {
    const number = this.#count;
    const isFirst = this.#open.size === 0;
    this.#count += 1;
    this.#open.set(number, fate);
    this.#hasWorked = false;
    if (!this.#isAtWork) this.#isAtWork = undefined;
    clearTimeout(this.#silence);
    answer.then(
      ({ stopReason }) => this.#hear(number, stopReason),
      (error: unknown) => {
        this.#lost.delete(number);
        if (!this.#open.delete(number)) return;
        const isOver = this.#open.size === 0;
        if (isFirst || (isOver && this.#hasWorked)) return this.#close(() => this.#end.reject(error));
        fate.refused();
        if (isOver) this.#close(() => this.#end.resolve("end_turn"));
      },
    );
  }

  /** The agent is at work, however long it takes. */
  noteWork(): void {
    this.#hasWorked = true;
    // All that came before this one is answered, so that the agent must be at it by now.
    const [next] = this.#state === "again" ? [] : this.#open.values();
    next?.heard();
    this.#awaitSilence();
  }

  /** For an agent that says by itself whether it is at work, also when nobody has told it anything. */
  noteState(isAtWork: boolean): void {
    this.#isAtWork = isAtWork;
    // What it did by itself is done, and it begins with what it was told since; or else with the next thing by itself.
    if (!isAtWork && this.#state === "again") this.#state = "under way";
    else if (isAtWork && this.#state === "under way" && this.#open.size === 0) this.#state = "again";
    if (this.#state !== "over") this.#awaitSilence();
  }

  /** A person has refused what the agent asked for. Some end their turn with that, and drop what they were told since. */
  noteRefusal(): void {
    this.#countAtRefusal = this.#count;
  }

  /**
   * The agent was told to stop. Where its program is about to end, or it was at something by itself, it no longer hears what
   * it was told meanwhile.
   */
  stop(isEnding = false): void {
    if (isEnding || this.#state === "again") for (const number of this.#open.keys()) this.#open.set(number, noFate);
    this.#state = "stopped";
  }

  #hear(number: number, stopReason: StopReason): void {
    const isCancelled = stopReason === "cancelled";
    if (!isCancelled) this.#open.get(number)?.heard();
    // Nobody has stopped the agent: it has dropped this prompt for another one, and may never have looked at it.
    else if (this.#state !== "stopped" && this.#open.size > 1) this.#open.get(number)?.refused();
    if (!this.#open.delete(number)) {
      if (!this.#lost.delete(number) || this.#state === "over") return;
      // It stands for one of this turn, which will get no answer then; or it is what the agent has come back to.
      const [other] = this.#open.keys();
      if (this.#state === "again") this.#state = "under way";
      else if (other !== undefined) this.#lose(other);
    }
    if (isCancelled && number < this.#countAtRefusal && this.#state !== "stopped") this.#dropRefused();
    if (!this.#answer || this.#answer.number < number) this.#answer = { number, reason: stopReason };
    if (this.#open.size === 0) this.#endNow();
    else if (this.#state === "stopped") this.#endAfter(longestSilenceAtRest);
    // What came too late for this answer gets one of its own.
    else if (this.#hasWorked && !this.#isAtWork) this.#endAfter(longestSilence);
  }

  #dropRefused(): void {
    for (const [number, { refused }] of this.#open) {
      if (number >= this.#countAtRefusal) continue;
      refused();
      this.#lose(number);
    }
  }

  /** Where no answer tells that the agent is done, silence does. */
  #awaitSilence(): void {
    clearTimeout(this.#silence);
    // As long as it has done nothing for the last prompt, it may only have come to rest before it got that.
    if (this.#isAtWork === false) this.#endAfter(this.#hasWorked ? longestSilenceAtRest : longestSilence);
    else if (this.#isAtWork === undefined && this.#state === "again") this.#endAfter(longestSilenceAgain);
  }

  #endAfter(silence: number): void {
    clearTimeout(this.#silence);
    this.#silence = setTimeout(() => {
      if (this.#isAsking()) return this.#endAfter(silence);
      // What has no answer was taken in on the way.
      if (this.#state !== "stopped") for (const { heard } of this.#open.values()) heard();
      this.#endNow();
    }, silence);
  }

  #endNow(): void {
    const reason = this.#answer?.reason ?? "end_turn";
    this.#close(() => this.#end.resolve(reason));
  }

  #close(settle: () => void): void {
    clearTimeout(this.#silence);
    for (const number of this.#open.keys()) this.#lose(number);
    // A turn that was stopped stays "stopped", so that nothing more of it is shown.
    if (this.#state !== "stopped") this.#state = "over";
    settle();
  }

  #lose(number: number): void {
    this.#open.delete(number);
    this.#lost.add(number);
  }
}
