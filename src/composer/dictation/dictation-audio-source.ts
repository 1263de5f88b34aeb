import { fromByteArray } from "base64-js";
import type { Microphone, MicrophoneUser } from "@/device/sound/microphone";
import { SPEECH_RATE } from "@/device/sound/speech-encoder";
import { toMicrophoneError } from "@/host-runtime/voice/to-microphone-error";

/** A quarter of a second: few messages, and little to wait for at the end. In bytes. */
const SEGMENT_SIZE = SPEECH_RATE / 2;

export interface DictationAudioListener {
  /** In base64. */
  onPcmSegment: (segment: string) => void;
  /** From 0 to 1. */
  onVolume: (volume: number) => void;
  /** The microphone is closed already. */
  onInterruption: () => void;
}

export interface DictationAudioSource {
  /** Resolves when it records. */
  start: () => Promise<void>;
  /** Resolves when the last segment has been handed over. */
  stop: () => Promise<void>;
}

/** Records a dictation in segments that are worth a message each. */
export function createDictationAudioSource(
  microphone: Pick<Microphone, "start" | "stop">,
  { onPcmSegment, onVolume, onInterruption }: DictationAudioListener,
): DictationAudioSource {
  let pieces: Uint8Array[] = [];
  let size = 0;
  const handOver = () => {
    if (size === 0) return;
    const segment = new Uint8Array(size);
    let at = 0;
    for (const piece of pieces) {
      segment.set(piece, at);
      at += piece.length;
    }
    pieces = [];
    size = 0;
    onPcmSegment(fromByteArray(segment));
  };
  const user: MicrophoneUser = {
    onSound(pcm) {
      pieces.push(pcm);
      size += pcm.length;
      if (size >= SEGMENT_SIZE) handOver();
    },
    onLevel: onVolume,
    onInterruption() {
      handOver();
      onInterruption();
    },
  };
  return {
    async start() {
      try {
        await microphone.start(user);
      } catch (error) {
        throw toMicrophoneError(error);
      }
    },
    async stop() {
      await microphone.stop(user);
      handOver();
    },
  };
}
