import { spawn, type ChildProcess } from "node:child_process";
import type { CreateTerminalRequest, TerminalExitStatus, TerminalOutputResponse } from "@agentclientprotocol/sdk";
import { fitEnvironment } from "../checkouts/strangers-folders.ts";
import { readCommandEnvironment } from "../command-environment.ts";
import { endProcessGroup, endWithDaemon } from "../process-group.ts";

/** In bytes, of what the command has written last. */
const mostKeptOutput = 1024 * 1024;

type Wanted = Pick<CreateTerminalRequest, "command" | "args" | "env" | "outputByteLimit">;

/** A command that an agent has the daemon run. */
export class AgentTerminal {
  /** As a person would read it. */
  readonly command: string;
  readonly cwd: string;
  /** Resolves when the command has ended. Never fails. */
  readonly ended: Promise<TerminalExitStatus>;
  readonly #child: ChildProcess;
  readonly #limit: number;
  #output = Buffer.alloc(0);
  #isTruncated = false;
  #exitStatus: TerminalExitStatus | null = null;

  /** `onNews` hears of new output and of the end. */
  constructor({ command, args = [], env = [], outputByteLimit }: Wanted, cwd: string, onNews: () => void) {
    this.command = [command, ...args].join(" ");
    this.cwd = cwd;
    this.#limit = Math.min(outputByteLimit ?? mostKeptOutput, mostKeptOutput);
    const own = Object.fromEntries(env.map(({ name, value }) => [name, value]));
    const child = spawn(command, args, {
      // Many agents give the whole line as the command, as they would type it.
      shell: args.length === 0,
      detached: true,
      cwd,
      env: fitEnvironment(cwd, { ...readCommandEnvironment(), ...own }),
      stdio: ["ignore", "pipe", "pipe"],
    });
    this.#child = child;
    endWithDaemon(child);
    const keep = (piece: Buffer) => {
      this.#keep(piece);
      onNews();
    };
    for (const stream of [child.stdout, child.stderr]) stream.on("data", keep);
    this.ended = new Promise((resolve) => {
      const end = (exitStatus: TerminalExitStatus) => {
        this.#exitStatus ??= exitStatus;
        resolve(this.#exitStatus);
        onNews();
      };
      child.on("close", (exitCode, signal) => end({ exitCode, signal }));
      child.on("error", ({ message }) => {
        this.#keep(Buffer.from(`${message}\n`));
        end({ exitCode: 127 }); // as a shell would say it
      });
    });
  }

  read(): TerminalOutputResponse {
    // The limit may have cut a letter in two.
    const start = this.#isTruncated ? this.#output.findIndex((byte) => (byte & 0xc0) !== 0x80) : 0;
    const output = this.#output.toString("utf8", Math.max(0, start));
    return { output, truncated: this.#isTruncated, exitStatus: this.#exitStatus };
  }

  /** Ends the command, with all that it has started. Its output stays. */
  async kill(): Promise<void> {
    if (!this.#exitStatus) await endProcessGroup(this.#child, this.ended);
  }

  #keep(piece: Buffer): void {
    const output = Buffer.concat([this.#output, piece]);
    this.#isTruncated ||= output.length > this.#limit;
    this.#output = output.subarray(Math.max(0, output.length - this.#limit));
  }
}
