import type { TerminalActivity } from "../../../src/protocol/terminal-records.ts";
import type { ProgramReport, TerminalCall } from "./program-report.ts";

/**
 * In milliseconds. A program often rings before it reports what for, and one that shows a file of odd signs can ring
 * thousands of times: of all that comes in one moment, the person is told once.
 */
const longestMoment = 2000;
const bell: TerminalCall = { reason: "needs_input", text: "Something in this terminal wants your attention." };

/** Whether something is at work in a terminal, and whether that calls for its person, who may be looking at it. */
export class TerminalAttention {
  readonly #isLookedAt: () => boolean;
  readonly #onCall: (call: TerminalCall) => void;
  /** What the program in front has said last. */
  #report: ProgramReport | undefined;
  /** What it wants its person for, until somebody looks. */
  #call: TerminalCall | undefined;
  /** When that was last told, if nobody has looked since. */
  #toldAt = -Infinity;

  constructor(isLookedAt: () => boolean, onCall: (call: TerminalCall) => void) {
    this.#isLookedAt = isLookedAt;
    this.#onCall = onCall;
  }

  /** The program in front has said something of itself that still holds. */
  get hasReport(): boolean {
    return this.#report !== undefined;
  }

  /** Who waits for an answer does so whether or not anybody looks. */
  get activity(): Omit<TerminalActivity, "changedAt"> | null {
    if (this.#call) return { state: "attention", attentionReason: this.#call.reason };
    if (this.#report?.isWorking) return { state: "working", attentionReason: null };
    return this.#report?.call?.reason === "needs_input" ? { state: "attention", attentionReason: null } : null;
  }

  ring(): void {
    // A program that says how it is rings for nothing else, and often does so first.
    if (this.#report || this.#isLookedAt()) return;
    this.#callFor(bell);
  }

  /** Each report takes the place of the one before; without one, the program is no longer in front. */
  hear(report: ProgramReport | undefined): void {
    const isRepeated = report?.call && report.call.text === this.#report?.call?.text;
    if (isRepeated) return;
    this.#report = report;
    // What is done stays so when the program ends, or rests.
    if (this.#call?.reason === "finished" && !report?.isWorking && !report?.call) return;
    this.#call = undefined;
    if (report?.call && !this.#isLookedAt()) this.#callFor(report.call);
  }

  look(): void {
    this.#call = undefined;
    this.#toldAt = -Infinity;
  }

  #callFor(call: TerminalCall): void {
    this.#call = call;
    const now = performance.now();
    if (now - this.#toldAt < longestMoment) return;
    this.#toldAt = now;
    this.#onCall(call);
  }
}
