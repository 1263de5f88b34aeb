/*
 * Tries speech from end to end against a local daemon, with tones standing for words so that no
 * real speech model is needed. Sounds are cut into small base64 chunks and sent as a microphone
 * would, and what comes back is decoded into tones and compared. The tests cover talking with an
 * agent, an agent that asks for permission first, dictation, and a host that lacks a program or
 * has a failing one. Two tests swap world.speech and must put it back, as the daemon is shared by
 * the file.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { AudioOutput } from "../../src/protocol/voice-messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { toneSpeech } from "../../tests/tone-speech/commands.ts";
import { listen, speak, translate } from "../../tests/tone-speech/tones.ts";
import { Speech } from "../world/speech/speech.ts";

const local = prepareLocalDaemon({ speech: toneSpeech });
const format = "audio/pcm;rate=16000;bits=16";
/**
 * One second: 16,000 samples of two bytes each.
 */
const silence = Buffer.alloc(32_000);

/** A quarter of a second each. */
function cut(...sounds: Buffer[]): string[] {
  // At 16,000 samples of two bytes a second, 8000 bytes last a quarter of a second. The last piece
  // may be shorter: 36,000 bytes give five pieces, the fifth of 4000 bytes.
  const sound = Buffer.concat(sounds);
  const count = Math.ceil(sound.length / 8000);
  return Array.from({ length: count }, (_, at) => sound.subarray(at * 8000, (at + 1) * 8000).toString("base64"));
}

test("what is said to an agent reaches it, and its answer comes back as fast as it is heard, until someone speaks", async () => {
  const client = await local.connect();
  const { id } = await client.createAgent({ provider: "claude", cwd: local.home });
  const pieces: AudioOutput[] = [];
  const speaking: boolean[] = [];
  const heard: string[] = [];
  client.on("audio_output", ({ payload }) => pieces.push(payload));
  client.on("voice_input_state", ({ payload }) => speaking.push(payload.isSpeaking));
  client.on("transcription_result", ({ payload }) => heard.push(payload.text));
  const logged: string[] = [];
  client.on("activity_log", ({ payload }) => logged.push(payload.content));
  // The log is sent to those who follow it, so following has to be in force before anything is
  // said.
  await client.observeEvents(["activity_log"]).ready;
  // Each chunk is awaited before the next, which keeps the sound in order.
  const say = async (...sounds: Buffer[]) => {
    for (const chunk of cut(...sounds)) await client.sendVoiceAudioChunk(chunk, format);
  };

  // Speech is available on this host, so it is the lookup of the agent that refuses.
  await expect(client.setVoiceMode(true, "nobody")).rejects.toThrow("no such agent");
  await client.setVoiceMode(true, id);
  const arrive = (count: number) => vi.waitFor(() => expect(pieces).toHaveLength(count));
  await say(silence, speak("hello two", 16_000), silence);
  // Two pieces come without any report of playing. The third is held back until the first has been
  // reported as played.
  await arrive(2);
  // Speaking is reported once when it begins and once when it ends, not for each chunk.
  expect([speaking, heard, logged]).toEqual([[true, false], ["hello two"], ["hello two"]]);
  expect(JSON.stringify((await client.fetchAgentTimeline(id)).entries)).toContain("hello two");
  // Sorting makes a copy, so pieces itself keeps the order of arrival that the later indexes rely
  // on.
  const [first] = pieces.toSorted((one, other) => one.chunkIndex! - other.chunkIndex!);
  // The first 44 bytes are the WAV header; the samples after it are at 24,000 a second, unlike the
  // 16,000 of the input.
  const words = listen(Buffer.from(first!.audio, "base64").subarray(44), 24_000);
  expect(translate(local.daemon.host.world.agents.get(id).lastMessage!)).toContain(words);
  await client.audioPlayed(first!.id);
  await arrive(3);
  expect(pieces.at(-1)).toMatchObject({ chunkIndex: 2, isLastChunk: true });

  await say(speak("yes", 16_000), silence);
  // The second answer brings pieces 3 and 4 and then waits for a report of playing.
  await arrive(5);
  // No silence follows yet, so the person is still speaking. That alone must stop the second
  // answer, and the report for piece 3 must bring no further piece.
  await say(speak("stop", 16_000));
  await client.audioPlayed(pieces[3]!.id);
  await say(silence);
  await arrive(7);
  // Each piece is replaced by the index of the first piece in its group. The result reads as three
  // pieces of the first answer, two of the second, which was cut off, and two of the third.
  const groups = pieces.map(({ groupId }) => pieces.findIndex((piece) => piece.groupId === groupId));
  expect(groups).toEqual([0, 0, 0, 3, 3, 5, 5]);
});

test("an agent that asks first is heard when it has answered, and what it said before is not", async () => {
  const client = await local.connect();
  const { world } = local.daemon.host;
  const { speech } = world;
  // Registered before the swap, so the shared speech comes back even when an expectation fails.
  onTestFinished(() => void (world.speech = speech));
  // Whatever is heard becomes this text, so the tones sent below don't matter beyond being sound.
  world.speech = new Speech({ ...toneSpeech, toText: "echo Plan a trip" });
  const { id } = await client.createAgent({ provider: "claude", cwd: local.home, initialPrompt: "Hello" });
  // The first turn must be over, so that its answer already stands in the timeline when the spoken
  // prompt comes.
  await client.waitForFinish(id);
  const pieces: AudioOutput[] = [];
  client.on("audio_output", ({ payload }) => pieces.push(payload));
  await client.setVoiceMode(true, id);
  for (const chunk of cut(speak("go", 16_000), silence)) await client.sendVoiceAudioChunk(chunk, format);
  // The turn now hangs on a question, and waitFor hands back the one it found.
  const question = await vi.waitFor(() => {
    const [first] = world.agents.get(id).snapshot.pendingPermissions;
    expect(first).toBeDefined();
    return first!;
  });
  await client.respondToPermissionAndWait(id, question.id, { behavior: "deny" });
  await vi.waitFor(() => expect(pieces).toHaveLength(2));
  const [first] = pieces.toSorted((one, other) => one.chunkIndex! - other.chunkIndex!);
  const words = listen(Buffer.from(first!.audio, "base64").subarray(44), 24_000);
  // Had the answer to "Hello" been taken for the reply, other words would be heard here.
  expect(words).toBe(translate("Then not like this."));
});

test("a dictation becomes text, also one that came in parts; a missing part is noticed", async () => {
  const client = await local.connect();
  const partial = vi.fn<(text: string) => void>();
  client.on("dictation_stream_partial", ({ payload }) => partial(payload.text));
  // The second of silence in the middle splits the recording into two parts, and the first of them
  // should arrive as a partial text.
  const chunks = cut(speak("one two three", 16_000), silence, speak("four five", 16_000));
  await client.startDictationStream("a", format);
  for (const [seq, chunk] of chunks.entries()) client.sendDictationStreamChunk("a", seq, chunk, format);
  // Part 0 is sent a second time; its words must not appear twice in the result.
  client.sendDictationStreamChunk("a", 0, chunks[0]!, format);
  // Finishing names the last sequence number, which is one less than the count of chunks.
  expect(await client.finishDictationStream("a", chunks.length - 1)).toEqual({
    dictationId: "a",
    text: "one two three four five",
  });
  expect(partial).toHaveBeenCalledWith("one two three");

  await client.startDictationStream("b", format);
  // Number 0 is never sent, so finishing at 1 leaves a gap that must be refused.
  client.sendDictationStreamChunk("b", 1, chunks[1]!, format);
  await expect(client.finishDictationStream("b", 1)).rejects.toThrow("does not have the whole recording");
  await expect(client.startDictationStream("c", "audio/ogg")).rejects.toThrow("can't hear");
});

test("a host says what it lacks for speech, and what its programs complain of", async () => {
  const { world } = local.daemon.host;
  const client = await local.connect();
  expect(client.getLastServerInfoMessage()?.capabilities?.voice?.dictation).toEqual({ enabled: true, reason: "" });
  const { speech } = world;
  // This speech has no program for speaking, and the one for hearing writes a complaint to stderr
  // and fails.
  world.speech = new Speech({ toText: "echo The model is missing. >&2; exit 1" });
  try {
    expect(world.speech.describe().voice.reason).toContain("RUVAK_TEXT_TO_SPEECH");
    await expect(client.setVoiceMode(true, "anyone")).rejects.toThrow("no program that turns text into speech");
    // Dictation needs hearing alone, so it starts although voice mode was refused. The failure
    // shows when it is finished, with the program's own words.
    await client.startDictationStream("d", format);
    client.sendDictationStreamChunk("d", 0, cut(speak("one", 16_000))[0]!, format);
    await expect(client.finishDictationStream("d", 0)).rejects.toThrow("failed: The model is missing.");
  } finally {
    world.speech = speech;
  }
});
