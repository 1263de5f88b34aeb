/*
 * Feeds pure tones through the encoder and compares the result with the same tone made directly at
 * 16,000 samples a second.
 */
import { expect, test } from "vitest";
import { measureLevel, SpeechEncoder } from "./speech-encoder";

const tone = (frequency: number, rate: number, seconds: number) =>
  Float32Array.from({ length: rate * seconds }, (_, at) => 0.5 * Math.sin((2 * Math.PI * frequency * at) / rate));

/** Encoded in pieces of changing length, as microphones give them. */
function encode(sound: Float32Array, rate: number): number[] {
  const encoder = new SpeechEncoder();
  const samples: number[] = [];
  // Lengths run 1, 107, 849, 43, 401 and so on, so that seams between pieces fall at uneven
  // places.
  for (let at = 0, length = 1; at < sound.length; at += length, length = (length * 7 + 100) % 3000) {
    const pcm = encoder.encode(sound.subarray(at, at + length), rate);
    const view = new DataView(pcm.buffer);
    for (let byte = 0; byte < pcm.length; byte += 2) samples.push(view.getInt16(byte, true) / 32_767);
  }
  return samples;
}

test.for([16_000, 44_100, 48_000, 8000])("a voice at %i samples a second keeps its length and its pitch", (rate) => {
  const heard = encode(tone(440, rate, 2), rate);
  // A few samples may be missing at the end: at 48,000 the filter waits for 24 more, which is 8 of
  // the new ones.
  expect(Math.abs(heard.length - 32_000)).toBeLessThan(20);
  const wanted = tone(440, 16_000, 2);
  const worst = Math.max(...heard.slice(100).map((sample, at) => Math.abs(sample - wanted[at + 100]!)));
  expect(worst).toBeLessThan(0.01);
});

test("what is too high for hosts is left out, and does not come back as another tone", () => {
  expect(measureLevel(tone(12_000, 48_000, 1))).toBeGreaterThan(0.9);
  // At the new rate 12,000 Hz would fold back to 4,000 Hz. A level of 0 means that what remains is
  // at least 50 decibels down.
  expect(measureLevel(Float32Array.from(encode(tone(12_000, 48_000, 1), 48_000).slice(100)))).toBe(0);
});
