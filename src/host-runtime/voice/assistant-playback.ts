import type { PayloadOf } from "@/client/message-types";
import type { AudioPlaybackSource } from "@/device/sound/sound-file";
import { buildAudioPlaybackSource } from "./audio-playback-source";

type Chunk = PayloadOf<"audio_output">;

/** One spoken answer, in pieces that may come in any order. */
interface Group {
  id: string;
  /** Decided with its first piece. */
  shouldPlay: boolean;
  chunks: Map<number, Chunk>;
  next: number;
  /** Null until the last piece is there. */
  last: number | null;
  isStarted: boolean;
}

interface AssistantPlaybackOptions {
  shouldPlay: () => boolean;
  play: (sound: AudioPlaybackSource) => Promise<void>;
  onStarted: () => void;
  onFinished: () => void;
  /** Hears of each piece when it has been played, and never of one that was cut off. */
  onPlayed: (chunkId: string) => void;
}

/** Plays answers in the order in which they began, each from its first piece to its last without a gap. */
export class AssistantPlayback {
  readonly #options: AssistantPlaybackOptions;
  /** In the order of their first pieces to arrive. */
  #groups = new Map<string, Group>();
  /**
   * Answers that were cut off or forgotten. Pieces of them may still arrive: taken for a new answer, whose beginning
   * would never come, they would hold up the next ones.
   */
  readonly #dropped = new Set<string>();
  #isRunning = false;

  constructor(options: AssistantPlaybackOptions) {
    this.#options = options;
  }

  take(chunk: Chunk): void {
    const { id, groupId = id, chunkIndex = 0 } = chunk;
    if (this.#dropped.has(groupId)) return;
    let group = this.#groups.get(groupId);
    if (!group) {
      const shouldPlay = this.#options.shouldPlay();
      group = { id: groupId, shouldPlay, chunks: new Map(), next: 0, last: null, isStarted: false };
      this.#groups.set(groupId, group);
    }
    group.chunks.set(chunkIndex, chunk);
    // Nothing can follow on a piece that belongs to no group.
    if (chunk.isLastChunk ?? chunk.groupId === undefined) group.last = chunkIndex;
    void this.#run();
  }

  /** Nothing more will come of what has begun: each answer ends with what is there of it. */
  cutOff(): void {
    for (const group of this.#groups.values()) {
      this.#dropped.add(group.id);
      group.last = group.next - 1;
      while (group.chunks.has(group.last + 1)) group.last += 1;
    }
    void this.#run();
  }

  /** Forgets all that has not been heard. What sounds at the moment has to be stopped besides. */
  reset(): void {
    for (const id of this.#groups.keys()) this.#dropped.add(id);
    this.#groups = new Map();
    this.#isRunning = false;
  }

  async #run(): Promise<void> {
    if (this.#isRunning) return;
    this.#isRunning = true;
    const groups = this.#groups;
    for (const group of groups.values()) {
      // Whatever comes while a piece is played is there when the next one is looked for.
      for (let chunk = group.chunks.get(group.next); chunk; chunk = group.chunks.get(group.next)) {
        await this.#play(group, chunk);
        if (groups !== this.#groups) return;
        group.chunks.delete(group.next);
        group.next += 1;
        this.#options.onPlayed(chunk.id);
      }
      if (group.last === null || group.next <= group.last) break;
      groups.delete(group.id);
      if (group.isStarted) this.#options.onFinished();
      if (groups !== this.#groups) return;
    }
    this.#isRunning = false;
  }

  async #play(group: Group, chunk: Chunk): Promise<void> {
    // The last piece may hold no sound: it only says that it is the last.
    if (!group.shouldPlay || chunk.audio === "") return;
    if (!group.isStarted) {
      group.isStarted = true;
      this.#options.onStarted();
    }
    const groups = this.#groups;
    try {
      await this.#options.play(buildAudioPlaybackSource([chunk]));
    } catch (error) {
      if (groups === this.#groups) console.error(`[VoiceRuntime] play error chunk=${group.next}:`, error);
    }
  }
}
