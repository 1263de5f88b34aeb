/*
 * Decodes base64 chunks and joins their bytes into one sound with a media type.
 */
import { toByteArray } from "base64-js";
import type { AudioPlaybackSource } from "@/device/sound/sound-file";

const types = new Map([
  ["pcm", "audio/pcm;rate=24000;bits=16"],
  ["mp3", "audio/mpeg"],
]);

/** Joins chunks, given in their order. The first one names the format of all. */
export function buildAudioPlaybackSource(chunks: readonly { audio: string; format: string }[]): AudioPlaybackSource {
  const parts = chunks.map(({ audio }) => toByteArray(audio));
  const bytes = new Uint8Array(parts.reduce((size, part) => size + part.length, 0));
  let offset = 0;
  for (const part of parts) {
    bytes.set(part, offset);
    offset += part.length;
  }
  // An empty format counts as missing too, and so does an empty list of chunks.
  const format = chunks[0]?.format || "pcm";
  // An unlisted format such as "wav" becomes "audio/wav". Each call hands out its own copy of the
  // bytes.
  return { type: types.get(format) ?? `audio/${format}`, arrayBuffer: async () => bytes.slice().buffer };
}
