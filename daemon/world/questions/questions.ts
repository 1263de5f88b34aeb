import { mkdir, realpath, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { createDeferred } from "../../../src/base/deferred.ts";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { MetadataGenerationProvider } from "../../../src/protocol/daemon-config.ts";
import type { AgentProgram } from "../agent-providers/agent-program.ts";
import type { Providers } from "../agent-providers/providers.ts";
import type { DaemonConfig } from "../daemon-config.ts";
import { manner } from "./agent-ways/agent-way.ts";
import { findAgentWay } from "./agent-ways/find-agent-way.ts";
import { askForMarks, makeMarks, takeMarked } from "./marked-answer.ts";
import { QuestionProgram } from "./question-program.ts";

/** In milliseconds: how long a program waits for the next question. */
const longestIdle = 5 * 60_000;
/** In milliseconds: how long one may go on after nobody waits for it any more. A first start can take half a minute. */
const longestDelay = 60_000;
/** Of a reason, in the log. */
const longestReason = 300;

export interface Question<Answer> {
  /** What the model is told; only asked for when there is one. */
  tell: () => Promise<string>;
  /** Who is asked where the host's settings name nobody, or nobody who can answer. */
  provider: string | undefined;
  /** In milliseconds, for all who are asked together. */
  time: number;
  /** Makes what is wanted of the words. It throws where they are no use. */
  read: (words: string) => Answer;
  /** What scripted agents answer. Without it, they have nothing to add to the host's own words. */
  play?: () => Answer | undefined;
}

interface Running {
  program: QuestionProgram;
  questions: number;
  idle?: NodeJS.Timeout | undefined;
}

/** Asks a model one question at a time, apart from all conversations and without any of an agent's tools. */
export class Questions {
  /** In which they are asked. Some programs keep a session of it, which is no conversation of a person's. */
  readonly folder: string;
  readonly #mannerFile: string;
  readonly #config: DaemonConfig;
  readonly #providers: Providers;
  /** By the command and environment with which each was started. */
  readonly #running = new Map<string, Running>();
  #isClosed = false;

  static async open(home: string, neighbours: { config: DaemonConfig; providers: Providers }): Promise<Questions> {
    const folder = join(home, "questions");
    const mannerFile = join(home, "questions.md");
    await mkdir(folder, { recursive: true });
    // Without it one kind of agent answers all the same, and the disk may be full.
    await writeFile(mannerFile, manner).catch((error: unknown) => console.warn("[Questions]", error));
    return new Questions(await realpath(folder), mannerFile, neighbours);
  }

  private constructor(
    folder: string,
    mannerFile: string,
    { config, providers }: { config: DaemonConfig; providers: Providers },
  ) {
    this.folder = folder;
    this.#mannerFile = mannerFile;
    this.#config = config;
    this.#providers = providers;
  }

  /** Nothing when nobody has a useful answer in time. The reason is in the log then. */
  async ask<Answer>({ tell, provider, time, read, play }: Question<Answer>): Promise<Answer | undefined> {
    const over = new AbortController();
    const { promise: timeIsUp, reject } = createDeferred<never>();
    let telling: Promise<string> | undefined;
    const timer = setTimeout(() => {
      over.abort();
      reject(new Error(`There was no answer within ${time / 1000} seconds.`));
    }, time);
    try {
      for (const wish of this.#choose(provider)) {
        const program = this.#providers.findProgram(wish.provider);
        if (this.#isClosed) return undefined;
        if (!program) return play?.();
        try {
          telling ??= tell();
          const answer = telling.then((text) => this.#askProgram(program, wish, text, over.signal));
          return read(await Promise.race([answer, timeIsUp]));
        } catch (error) {
          if (this.#isClosed) return undefined;
          console.warn(`[Questions] ${wish.provider}: ${toErrorMessage(error).slice(0, longestReason)}`);
          if (over.signal.aborted) return undefined;
        }
      }
      return undefined;
    } finally {
      clearTimeout(timer);
    }
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    await Promise.all([...this.#running].map(([key, running]) => this.#end(key, running)));
  }

  /** Those of the host's settings, in their order, and then the one that was given: as far as they are ready. */
  #choose(provider: string | undefined): MetadataGenerationProvider[] {
    const { known } = this.#providers;
    const isReady = (wish: MetadataGenerationProvider) =>
      known.some((one) => one.provider === wish.provider && one.enabled && one.status === "ready");
    const preferred = this.#config.value.metadataGeneration.providers;
    const isNamed = !provider || preferred.some((wish) => wish.provider === provider);
    return [...preferred, ...(isNamed ? [] : [{ provider }])].filter(isReady);
  }

  async #askProgram(
    program: AgentProgram,
    wish: MetadataGenerationProvider,
    text: string,
    signal: AbortSignal,
  ): Promise<string> {
    if (this.#isClosed) throw new Error("The host is ending.");
    signal.throwIfAborted(); // The question itself has taken all the time.
    const marks = makeMarks();
    const key = JSON.stringify(program);
    const running = this.#start(key, program);
    running.questions += 1;
    clearTimeout(running.idle);
    // It may still be starting, and is of use for the next question then. One that hangs is not.
    let patience: NodeJS.Timeout | undefined;
    const loseHope = () => {
      patience = setTimeout(() => void this.#end(key, running), longestDelay).unref();
    };
    signal.addEventListener("abort", loseHope);
    try {
      const words = await running.program.ask(`${text}\n\n${askForMarks(marks)}`, wish, signal);
      const answer = takeMarked(words, marks);
      if (!answer) throw new Error("There was no text between the marks that it was asked for.");
      return answer;
    } finally {
      clearTimeout(patience);
      signal.removeEventListener("abort", loseHope);
      running.questions -= 1;
      if (running.program.hasEnded) void this.#end(key, running);
      else if (running.questions === 0) {
        running.idle = setTimeout(() => void this.#end(key, running), longestIdle).unref();
      }
    }
  }

  #start(key: string, program: AgentProgram): Running {
    const known = this.#running.get(key);
    if (known && !known.program.hasEnded) return known;
    const way = findAgentWay(program);
    const quiet = way.prepare?.(program, this.#mannerFile) ?? program;
    const running = { program: new QuestionProgram(quiet, way, this.folder), questions: 0 };
    this.#running.set(key, running);
    return running;
  }

  async #end(key: string, running: Running): Promise<void> {
    if (this.#running.get(key) === running) this.#running.delete(key);
    clearTimeout(running.idle);
    await running.program.end();
  }
}
