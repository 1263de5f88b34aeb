import type { PromptResponse, StopReason } from "@agentclientprotocol/sdk";
import { createDeferred } from "../../../src/base/deferred.ts";

/** In milliseconds: how long an agent may be silent that has answered the first prompt, but not the others. */
const longestSilence = 4000;
/** The same after a stop, when there is nothing more to come. */
const longestSilenceStopped = 500;

/**
 * The prompts that an agent is at: it can get more before it has answered the first. Some agents answer each, one after
 * another; some never answer those that they have taken in on their way, so that only their silence tells that they are
 * done.
 */
export class OpenPrompts {
  readonly #open = new Set<number>();
  #count = 0;
  /** Since it got the last one. */
  #hasWorked = false;
  #isStopped = false;
  #end = createDeferred<StopReason>();
  #silence: NodeJS.Timeout | undefined;

  /** Resolves when the agent seems to be done with all of them, with how the last one ended. */
  get ended(): Promise<StopReason> {
    return this.#end.promise;
  }

  /** The agent has yet to answer one. */
  get isWaiting(): boolean {
    return this.#open.size > 0;
  }

  /** `refused` hears when the agent does not take this one, while it is still at others. */
  add(answer: Promise<PromptResponse>, refused: () => void): void {
    const number = this.#count;
    this.#count += 1;
    this.#open.add(number);
    this.#hasWorked = false;
    clearTimeout(this.#silence);
    answer.then(
      ({ stopReason }) => {
        this.#open.delete(number);
        this.#settle(stopReason);
      },
      (error: unknown) => {
        this.#open.delete(number);
        if (number === 0 || this.#open.size === 0) return this.#end.reject(error);
        refused();
        return this.#settle("end_turn");
      },
    );
  }

  /** The agent is at work. After its first answer that is for what it has yet to answer, however long it takes. */
  noteWork(): void {
    this.#hasWorked = true;
    clearTimeout(this.#silence);
  }

  /** The agent was told to stop. */
  stop(): void {
    this.#isStopped = true;
  }

  /** The agent goes on after all. */
  reopen(): void {
    this.#end = createDeferred<StopReason>();
  }

  #settle(reason: StopReason): void {
    if (this.#open.size === 0) return this.#end.resolve(reason);
    if (this.#open.has(0)) return undefined;
    // What came too late for the first answer gets one of its own.
    if (!this.#hasWorked && !this.#isStopped) return undefined;
    clearTimeout(this.#silence);
    const limit = this.#isStopped ? longestSilenceStopped : longestSilence;
    this.#silence = setTimeout(() => this.#end.resolve(reason), limit);
    return undefined;
  }
}
