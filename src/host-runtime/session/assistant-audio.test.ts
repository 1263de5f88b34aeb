/*
 * Feeds chunks to `AssistantAudio` with a fake engine and client, and records what is played, what
 * is confirmed and whether playing is shown. The cases cover replies in several chunks, sound that
 * fails or is meant for voice mode, and a session that ends in the middle of a reply.
 */
import { expect, test, vi } from "vitest";
import { Port } from "@/base/port";
import type { VoiceAudioEngine } from "../voice/audio-engine";
import { AssistantAudio } from "./assistant-audio";

/**
 * The audio is the encoded id, so the decoded sound spells out which chunks were played and in
 * what order. Without a group or `isLastChunk`, a chunk is a whole reply by itself.
 */
const chunk = (id: string, place: object = {}) => ({
  id,
  audio: btoa(id),
  format: "mp3",
  isVoiceMode: false,
  ...place,
});

function listen() {
  const played: string[] = [];
  const confirmed: string[] = [];
  const play = vi.fn<VoiceAudioEngine["play"]>(async (source) => {
    played.push(`${source.type} ${new TextDecoder().decode(await source.arrayBuffer())}`);
  });
  const client = { audioPlayed: async (id: string) => void confirmed.push(id) };
  const showPlaying = vi.fn<(isPlaying: boolean) => void>();
  const engine = new Port<Pick<VoiceAudioEngine, "play">>();
  // Has to come before any `take`, which returns at once while no engine is connected.
  engine.connect({ play });
  const audio = new AssistantAudio({ client, engine, showPlaying });
  return { audio, played, confirmed, play, showPlaying };
}

test("a reply is played whole and in order, and the host learns of each of its chunks", async () => {
  const { audio, played, confirmed, showPlaying } = listen();
  const inGroup = { groupId: "g", isLastChunk: false };
  // The chunks arrive as 2, 0, 1 and are played as "abc". The sound is expected to be `audio/mpeg`
  // although the ogg chunk came first.
  await audio.take(chunk("c", { ...inGroup, chunkIndex: 2, format: "ogg" }));
  await audio.take(chunk("a", { ...inGroup, chunkIndex: 0 }));
  await audio.take(chunk("alone"));
  // The single chunk is done, but the group still waits for its last one, so playing stays shown.
  expect(showPlaying).toHaveBeenLastCalledWith(true);
  await audio.take(chunk("b", { groupId: "g", chunkIndex: 1, isLastChunk: true }));
  expect(played).toEqual(["audio/mpeg alone", "audio/mpeg abc"]);
  expect(confirmed).toEqual(["alone", "a", "b", "c"]);
  expect(showPlaying).toHaveBeenLastCalledWith(false);
});

test("what cannot or should not be played is confirmed too", async () => {
  const { audio, played, confirmed, play } = listen();
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  play.mockRejectedValueOnce(new Error("No speaker"));
  await audio.take(chunk("broken"));
  await audio.take(chunk("voice", { isVoiceMode: true }));
  // Both ids are confirmed though nothing was played: the first failed and was logged, the second
  // never reached the engine.
  expect([played, confirmed]).toEqual([[], ["broken", "voice"]]);
  expect(error).toHaveBeenCalledTimes(1);
});

test("a reply that never ends is over when the host's session is", async () => {
  const { audio, showPlaying } = listen();
  await audio.take(chunk("a", { isLastChunk: false }));
  // The open group alone would keep playing shown for good; `end` reports false whatever is still
  // waiting.
  audio.end();
  expect(showPlaying).toHaveBeenLastCalledWith(false);
});
