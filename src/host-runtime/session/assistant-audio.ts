import type { DaemonClient } from "@/client/daemon-client";
import type { PayloadOf } from "@/client/message-types";
import type { Port } from "@/base/port";
import { buildAudioPlaybackSource } from "../voice/audio-playback-source";
import type { VoiceAudioEngine } from "../voice/audio-engine";

type Chunk = PayloadOf<"audio_output">;

interface AssistantAudioOptions {
  client: Pick<DaemonClient, "audioPlayed">;
  engine: Port<Pick<VoiceAudioEngine, "play">>;
  showPlaying: (isPlaying: boolean) => void;
}

/** Plays what a host's agents say outside of voice mode. The host learns of every chunk that it is done with. */
export class AssistantAudio {
  readonly #options: AssistantAudioOptions;
  /** Replies that are not whole yet. */
  readonly #groups = new Map<string, Chunk[]>();
  #playing = 0;
  #isEnded = false;

  constructor(options: AssistantAudioOptions) {
    this.#options = options;
  }

  /** Without anything to play it, what is said is not heard, and the host is not told that it was. */
  async take(chunk: Chunk): Promise<void> {
    const engine = this.#options.engine.current;
    if (!engine) return;
    const { id, groupId = id, isLastChunk = true, isVoiceMode } = chunk;
    const chunks = [...(this.#groups.get(groupId) ?? []), chunk];
    this.#groups.set(groupId, chunks);
    this.#showPlaying();
    if (!isLastChunk) return;

    this.#groups.delete(groupId);
    this.#playing += 1;
    const ordered = chunks.toSorted((one, other) => (one.chunkIndex ?? 0) - (other.chunkIndex ?? 0));
    try {
      // Sound for voice mode is played by the voice runtime. Here it comes without one, and is not played.
      if (!isVoiceMode) await engine.play(buildAudioPlaybackSource(ordered));
    } catch (error) {
      console.error("[Session] Audio playback error:", error);
    }
    await Promise.all(ordered.map((played) => this.#confirm(played.id)));
    this.#playing -= 1;
    this.#showPlaying();
  }

  end(): void {
    this.#isEnded = true;
    this.#options.showPlaying(false);
  }

  #showPlaying(): void {
    if (!this.#isEnded) this.#options.showPlaying(this.#groups.size + this.#playing > 0);
  }

  async #confirm(id: string): Promise<void> {
    try {
      await this.#options.client.audioPlayed(id);
    } catch (error) {
      console.warn("[Session] Failed to confirm audio playback:", error);
    }
  }
}
