import { expect, test, vi } from "vitest";
import type { AudioOutput } from "../../src/protocol/voice-messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { say } from "../world/speech.ts";

const local = prepareLocalDaemon();

test("what is said to an agent reaches it, and its answer comes back as sound, in pieces out of order", async () => {
  const client = await local.connect();
  const { id } = await client.createAgent({ provider: "claude", cwd: local.home });
  const pieces: AudioOutput[] = [];
  const speaking: boolean[] = [];
  const heard = vi.fn<(text: string) => void>();
  client.on("audio_output", ({ payload }) => pieces.push(payload));
  client.on("voice_input_state", ({ payload }) => speaking.push(payload.isSpeaking));
  client.on("transcription_result", ({ payload }) => heard(payload.text));

  await expect(client.setVoiceMode(true, "nobody")).rejects.toThrow("no such agent");
  await client.setVoiceMode(true, id);
  const silence = Buffer.alloc(200);
  for (const sound of [silence, say("Hello"), silence]) {
    await client.sendVoiceAudioChunk(sound.toString("base64"), "audio/pcm;rate=16000;bits=16");
  }
  await vi.waitFor(() => expect(pieces).toHaveLength(3));
  expect(speaking).toEqual([true, false]);
  expect(heard).toHaveBeenCalledOnce();
  expect(pieces.map(({ chunkIndex, isLastChunk }) => [chunkIndex, isLastChunk])).toEqual([
    [2, false],
    [0, false],
    [1, true],
  ]);
  const ordered = pieces.toSorted((one, other) => one.chunkIndex! - other.chunkIndex!);
  const { lastMessage } = local.daemon.host.world.agents.get(id);
  expect(Buffer.concat(ordered.map(({ audio }) => Buffer.from(audio, "base64")))).toEqual(say(lastMessage!));
});
