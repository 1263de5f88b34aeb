import { spawn, type ChildProcessWithoutNullStreams } from "node:child_process";
import { Readable, Writable } from "node:stream";
import { setImmediate as nextRound, setTimeout as sleep } from "node:timers/promises";
import { stripVTControlCharacters } from "node:util";
import { ndJsonStream, type Stream } from "@agentclientprotocol/sdk";
import { readProgramEnvironment, type AgentProgram } from "../agent-providers/agent-program.ts";
import { fitEnvironment } from "../checkouts/strangers-folders.ts";
import { endProcessGroup, endWithDaemon } from "../process-group.ts";
import { findReason } from "./last-words.ts";
import { keepModels } from "./older-models.ts";

/** Of one message, in bytes. A picture or a long file still fits. */
const longestMessage = 32 * 1024 * 1024;
/** What is kept of its error output: enough for the reason of a crash, also above a page of help. */
const longestLastWords = 20_000;
/** In milliseconds, from the end of its output. */
const timeToEnd = 1000;

/** Resolves when all that was written so far has gone out, or never will. */
const whenWritten = (output: Writable) => new Promise<unknown>((resolve) => void output.write("", resolve));

/** A program that speaks the protocol over its standard input and output. */
export class AgentProcess {
  readonly stream: Stream;
  readonly #child: ChildProcessWithoutNullStreams;
  /** How it ended, as a part of a sentence. */
  readonly #ended: Promise<string>;
  #ending: Promise<void> | undefined;
  #errorOutput = "";

  constructor(program: AgentProgram, cwd: string) {
    const [name = "", ...args] = program.command;
    const env = fitEnvironment(cwd, readProgramEnvironment(program));
    const child = spawn(name, args, { cwd, env, detached: true, stdio: "pipe" });
    this.#child = child;
    endWithDaemon(child);
    this.#ended = new Promise((resolve) => {
      child.on("error", ({ message }) => resolve(`could not be started (${message})`));
      child.on("close", (code, signal) => resolve(signal ? `was ended by ${signal}` : `ended with exit code ${code}`));
    });
    // What it leaves running ends now or never: later its number may be another program's.
    child.on("exit", () => void this.end());
    child.stdin.on("error", () => {}); // It is gone, and pending requests fail for that reason.
    child.stderr.setEncoding("utf8").on("data", (text: string) => {
      this.#errorOutput = (this.#errorOutput + text).slice(-longestLastWords);
    });
    const output = Readable.toWeb(child.stdout) as ReadableStream<Uint8Array>;
    this.stream = keepModels(ndJsonStream(Writable.toWeb(child.stdin), output, { maxMessageBytes: longestMessage }));
  }

  /** The end of its error output. */
  get errorOutput(): string {
    return stripVTControlCharacters(this.#errorOutput);
  }

  /** Resolves when it has taken in all that it was sent so far; with false when it has ended before that. */
  async takesAll(): Promise<boolean> {
    const { stdin } = this.#child;
    // What was sent a moment ago reaches its input by the next round, or when there is room.
    for (await nextRound(); stdin.writableLength > 0 && !stdin.destroyed; await nextRound()) await whenWritten(stdin);
    return !stdin.destroyed;
  }

  /** Ends it, with all that it has started. */
  end(): Promise<void> {
    return (this.#ending ??= endProcessGroup(this.#child, this.#ended));
  }

  /** For when it no longer answers: how it ended, and why if it has said so. It gets a moment to end by itself. */
  async explainEnd(): Promise<string> {
    await Promise.race([this.#ended, sleep(timeToEnd, undefined, { ref: false })]);
    await this.end();
    const reason = findReason(this.errorOutput);
    return `The agent's program ${await this.#ended}${reason ? `: ${reason}` : "."}`;
  }
}
