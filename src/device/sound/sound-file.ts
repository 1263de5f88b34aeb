import { buildWavFile } from "@/base/wav-file";

/** A sound, whole. */
export interface AudioPlaybackSource {
  /** "audio/pcm;rate=24000;bits=16" for bare samples, otherwise the MIME type of a file. */
  type: string;
  /** A copy each time, since decoding audio takes its bytes away. */
  arrayBuffer: () => Promise<ArrayBuffer>;
}

/** The sound as a file that players know. */
export async function toSoundFile(sound: AudioPlaybackSource): Promise<ArrayBuffer> {
  const bytes = await sound.arrayBuffer();
  const rate = Number(/^audio\/pcm;.*rate=(\d+)/.exec(sound.type)?.[1]);
  return rate ? buildWavFile(new Uint8Array(bytes), rate).buffer : bytes;
}
