import { existsSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { setImmediate } from "node:timers/promises";
import { z } from "zod";
import { AgentAttachmentSchema, AgentImageSchema } from "../../../src/protocol/agent-attachments.ts";
import { JsonFile } from "../json-file.ts";
import { replaceTextFileAtOnce } from "../text-file.ts";

/** What a person says to an agent. */
const PromptSchema = z.object({
  text: z.string(),
  images: z.array(AgentImageSchema).readonly().optional(),
  attachments: z.array(AgentAttachmentSchema).readonly().optional(),
  /** How the timeline knows the message: by the daemon's own id, and by that of the client. */
  messageId: z.string().optional(),
  clientMessageId: z.string().optional(),
  /** The person has stopped the agent before it heard this: it is still told of it, but not to do it. */
  isStopped: z.boolean().optional(),
});
export type Prompt = z.infer<typeof PromptSchema>;

/** One file for all, so that a daemon that is killed has stopped all of them or none. */
const StopSchema = z.object({
  /** Of the prompts that were stopped, in order. */
  messageIds: z.array(z.string()),
  /** How many of them the conversation called stopped before that. */
  told: z.number(),
  /** The conversation's last row at that moment: what it says of the stop comes right behind. */
  seq: z.number(),
});
type Stop = z.infer<typeof StopSchema>;

/**
 * What an agent was told and has not heard yet, in order. Each prompt has a file until it is heard, so that it outlives
 * stops, failures and the daemon. The files are written at once, like the conversation that shows these prompts as said.
 */
export class UnheardPrompts {
  readonly #folder: string;
  /** With the number that names the file. */
  readonly #numbers = new Map<Prompt, number>();
  /** The same for those that are on their way to the agent's program. */
  readonly #leaving = new Map<Prompt, number>();
  /** The latest. */
  #stop: Stop | undefined;
  #last = 0;
  #isClosed = false;

  static async open(folder: string): Promise<UnheardPrompts> {
    const unheard = new UnheardPrompts(folder);
    const names = existsSync(folder) ? readdirSync(folder) : [];
    const numbers = names.filter((name) => /^\d+\.json$/.test(name)).map((name) => Number.parseInt(name, 10));
    for (const number of numbers.toSorted((one, other) => one - other)) {
      const prompt = await new JsonFile(unheard.#pathOf(number), PromptSchema).readIfSound();
      if (prompt) unheard.#numbers.set(prompt, number);
      unheard.#last = number;
    }
    if (unheard.#numbers.size === 0) return unheard;
    unheard.#stop = await new JsonFile(unheard.#stopPath, StopSchema).readIfSound();
    for (const prompt of unheard.all) if (unheard.#placeInStop(prompt) >= 0) prompt.isStopped = true;
    return unheard;
  }

  private constructor(folder: string) {
    this.#folder = folder;
  }

  get all(): readonly Prompt[] {
    return [...this.#numbers.keys()];
  }

  /** The number of the latest one. It rises with each that is added. */
  get last(): number {
    return this.#last;
  }

  /** Throws when it can't be written. */
  add(prompt: Prompt): void {
    const number = this.#last + 1;
    replaceTextFileAtOnce(this.#pathOf(number), JSON.stringify(prompt));
    this.#numbers.set(prompt, number);
    this.#last = number;
  }

  /** The agent is not to do any of these. Gives how many it would have done. `seq` is the conversation's last row. */
  stop(seq: number): number {
    const before = this.all.filter(({ isStopped }) => isStopped);
    const stopped = this.all.filter(({ isStopped }) => !isStopped);
    const all = [...before, ...this.#leaving.keys(), ...stopped];
    if (all.length === before.length) return 0;
    for (const prompt of all) prompt.isStopped = true;
    const messageIds = all.flatMap(({ messageId }) => messageId ?? []);
    this.#stop = { messageIds, told: before.length, seq };
    try {
      replaceTextFileAtOnce(this.#stopPath, JSON.stringify(this.#stop));
    } catch (error) {
      console.error(`[UnheardPrompts] ${this.#stopPath} does not say what was stopped:`, error);
    }
    return stopped.length;
  }

  /** How many of the last messages were stopped while the conversation does not say so: the daemon was killed before. */
  countUntoldStops(seq: number): number {
    const stop = this.#stop;
    return stop?.seq === seq ? this.all.filter((prompt) => this.#placeInStop(prompt) >= stop.told).length : 0;
  }

  /**
   * It was heard, or is no longer said. The daemon can be killed at any moment: while the prompt is still on its way to
   * the agent's program, it keeps its file. `isTaken` tells when it is there; with false, the program has ended before.
   */
  remove(prompt: Prompt, isTaken: Promise<boolean> = setImmediate(true)): void {
    const number = this.#numbers.get(prompt);
    if (number === undefined) return;
    this.#numbers.delete(prompt);
    this.#leaving.set(prompt, number);
    void isTaken.then((isThere) => {
      this.#leaving.delete(prompt);
      // Of a program that ends by itself the conversation tells, and the person can say it again.
      if (isThere || !this.#isClosed) this.#forget(number);
    });
  }

  /** For the daemon's end: what has not reached its agent's program by now does so after the next start. */
  close(): void {
    this.#isClosed = true;
  }

  #forget(number: number): void {
    try {
      rmSync(this.#pathOf(number), { force: true });
    } catch (error) {
      console.error(`[UnheardPrompts] ${this.#pathOf(number)} could not be removed:`, error);
    }
  }

  #placeInStop({ messageId }: Prompt): number {
    return messageId === undefined ? -1 : (this.#stop?.messageIds.indexOf(messageId) ?? -1);
  }

  get #stopPath(): string {
    return join(this.#folder, "stopped.json");
  }

  #pathOf(number: number): string {
    return join(this.#folder, `${number}.json`);
  }
}
