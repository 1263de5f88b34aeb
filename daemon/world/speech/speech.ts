import { spawn } from "node:child_process";
import { homedir } from "node:os";
import { buffer } from "node:stream/consumers";
import { buildWavFile } from "../../../src/base/wav-file.ts";
import type { ServerCapabilities } from "../../../src/protocol/server-info.ts";
import { readCommandEnvironment } from "../command-environment.ts";
import { endProcessGroup, endWithDaemon } from "../process-group.ts";

/** Programs of the user's own, as they would type them. */
export interface SpeechCommands {
  /** Gets a WAV file on its standard input, and writes the text. */
  toText?: string | undefined;
  /** Gets a text on its standard input, and writes a WAV file. */
  fromText?: string | undefined;
}

/** Samples a second. */
export const SPEECH_RATE = 16_000;
/** How long a program may take for one utterance, in milliseconds. */
export const LONGEST_WORK = 120_000;

/** The daemon's ears and voice. No recording is kept. */
export class Speech {
  readonly #commands: SpeechCommands;
  readonly #running = new Set<() => Promise<void>>();

  constructor(commands: SpeechCommands) {
    this.#commands = commands;
  }

  /** What can be used, and why the rest can't. */
  describe(): NonNullable<ServerCapabilities["voice"]> {
    const { toText, fromText } = this.#commands;
    const deaf = toText ? "" : describeMissing("turns speech into text", "RUVAK_SPEECH_TO_TEXT");
    const mute = fromText ? "" : describeMissing("turns text into speech", "RUVAK_TEXT_TO_SPEECH");
    return {
      dictation: { enabled: deaf === "", reason: deaf },
      voice: { enabled: deaf === "" && mute === "", reason: deaf || mute },
    };
  }

  /** One channel of 16 bits with `SPEECH_RATE`. */
  async toText(pcm: Uint8Array): Promise<string> {
    const text = await this.#run(this.#commands.toText, buildWavFile(pcm, SPEECH_RATE));
    return text.toString("utf8").trim();
  }

  /** Gives a WAV file. */
  fromText(text: string): Promise<Buffer> {
    return this.#run(this.#commands.fromText, text);
  }

  async close(): Promise<void> {
    await Promise.all([...this.#running].map((stop) => stop()));
  }

  async #run(command: string | undefined, input: string | Uint8Array): Promise<Buffer> {
    if (!command) throw new Error("This host has no program for speech.");
    const program = spawn(command, { shell: true, detached: true, cwd: homedir(), env: readCommandEnvironment() });
    endWithDaemon(program);
    const exitCode = new Promise<number | null>((resolve, reject) => program.on("close", resolve).on("error", reject));
    const stop = () => endProcessGroup(program, exitCode);
    const timer = setTimeout(() => void stop(), LONGEST_WORK);
    this.#running.add(stop);
    try {
      program.stdin.on("error", () => {}).end(input); // A program may know enough before it has read it all.
      const [code, output, complaint] = await Promise.all([exitCode, buffer(program.stdout), buffer(program.stderr)]);
      if (code === 0) return output;
      const lastLine = complaint.toString("utf8").trim().split("\n").at(-1);
      throw new Error(`The host's program for speech failed: ${lastLine || `exit code ${code}`}`);
    } finally {
      clearTimeout(timer);
      this.#running.delete(stop);
    }
  }
}

function describeMissing(work: string, setting: string): string {
  return `This host has no program that ${work}. Its setting ${setting} names one.`;
}
