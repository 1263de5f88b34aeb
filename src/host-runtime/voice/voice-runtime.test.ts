/*
 * Drives a real VoiceRuntime with a fake engine, fake hosts and a fake clock. The fakes write what
 * they are asked to do into one shared log, so the tests can check the order of steps across
 * microphone, host and screen lock as well as the phase. A step can be held halfway, which lets a
 * test put a stop, a second start or a lost line exactly there. Reading the log with take also
 * empties it, so an expectation covers only what came since the last take.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDeferred, type Deferred } from "@/base/deferred";
import type { AudioPlaybackSource } from "@/device/sound/sound-file";
import type { ServerInfo } from "@/session/session-state";
import { VoiceRuntime } from "./voice-runtime";

// The fake clock replaces Date as well, which the meter needs for its exact durations.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Lets promise callbacks and timers that are due run, without moving the clock on.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

const readSound = async (sound: AudioPlaybackSource) => new TextDecoder().decode(await sound.arrayBuffer());

/** Everything that happens, in its order. Steps that are held wait to be let go. */
function prepare() {
  const log: string[] = [];
  const held = new Map<string, Deferred<void>>();
  // Logs before it waits, so a held step is in the log from the moment it begins. A step that
  // nobody holds goes straight on.
  const step = async (name: string) => {
    log.push(name);
    await held.get(name)?.promise;
  };
  const hold = (name: string) => void held.set(name, createDeferred());
  // Works only after hold with the same name. With an error the step fails instead of finishing;
  // either way the next step of that name is no longer held.
  const release = async (name: string, error?: Error) => {
    if (error) held.get(name)!.reject(error);
    else held.get(name)!.resolve();
    held.delete(name);
    await settled();
  };

  // The deferred in playing stands for the sound that is on: finishSound and engine.stop both end
  // it by resolving it.
  const device = { isOpen: false, playing: null as Deferred<void> | null, isMuted: false };
  const engine = {
    async startCapture() {
      await step("open microphone");
      device.isOpen = true;
    },
    async stopCapture() {
      log.push("close microphone");
      device.isOpen = false;
    },
    async play(sound: AudioPlaybackSource) {
      // The thinking tone has its rate of 16000 in its type, while the answers here are plain
      // "pcm". That tells the two apart in the log.
      log.push(sound.type.includes("16000") ? "tone" : `play ${await readSound(sound)}`);
      device.playing = createDeferred();
      await device.playing.promise;
    },
    stop: () => device.playing?.resolve(),
    clearQueue: () => {},
    isMuted: () => device.isMuted,
    toggleMute: () => (device.isMuted = !device.isMuted),
    destroy: async () => {},
  };
  const capabilities = { voice: { dictation: { enabled: true, reason: "" }, voice: { enabled: true, reason: "" } } };
  const runtime = new VoiceRuntime({
    engine,
    // Reads the same capabilities object at each call, so a test can change a reason after the
    // runtime has been built.
    getServerInfo: () => ({ capabilities }) as ServerInfo,
    activateKeepAwake: () => step("keep awake"),
    deactivateKeepAwake: async () => void log.push("let sleep"),
    showError: (text) => log.push(text),
  });
  const join = (serverId: string) =>
    runtime.registerSession({
      serverId,
      setVoiceMode: (enabled, agentId) => step(enabled ? `${serverId} hears ${agentId}` : `${serverId} is off`),
      sendVoiceAudioChunk: async (audio) => void log.push(`${serverId} gets ${atob(audio)}`),
      audioPlayed: async (id) => void log.push(`${serverId} played ${id}`),
      setAssistantAudioPlaying: () => {},
    });
  // The id is also the sound: say("a", 0) sends "a0" encoded, and the log then shows "play a0".
  const say = (groupId: string, chunkIndex: number, isLastChunk = false) => {
    const id = `${groupId}${chunkIndex}`;
    const place = { groupId, chunkIndex, isLastChunk };
    runtime.handleAudioOutput("home", { id, audio: btoa(id), format: "pcm", isVoiceMode: true, ...place });
  };
  const finishSound = async () => {
    device.playing?.resolve();
    await settled();
  };
  const take = () => log.splice(0);
  const phase = () => runtime.state.getState().phase;
  return { runtime, device, capabilities, join, say, finishSound, hold, release, take, phase };
}

/**
 * Empties the log after the start, so that tests begin with an empty one.
 */
async function startListening() {
  const voice = prepare();
  const leave = voice.join("home");
  await voice.runtime.startVoice("home", "ada");
  voice.take();
  return { ...voice, leave };
}

test("a person speaks, hears that the agent is at work, and then its answers in order", async () => {
  const { runtime, say, finishSound, take, phase } = await startListening();
  runtime.handleCapturePcm(new TextEncoder().encode("sound"));
  runtime.onTranscriptionResult("home", "What is up?");
  expect([take(), phase()]).toEqual([["home gets sound"], "waiting"]);
  await vi.advanceTimersByTimeAsync(1500);
  await finishSound();
  // The next tone is due 2980 + 350 = 3330 ms after the last one has ended, so one millisecond
  // earlier there is still only the first.
  await vi.advanceTimersByTimeAsync(3329);
  expect(take()).toEqual(["tone"]);
  await vi.advanceTimersByTimeAsync(1);
  expect(take()).toEqual(["tone"]);

  // The chunks come out of order. Only a0 can be played at first: a2 has to wait for a1, and b0
  // for the end of group a.
  say("a", 2, true);
  say("b", 0, true);
  say("a", 0);
  await settled();
  expect([take(), phase()]).toEqual([["play a0"], "playing"]);
  await finishSound();
  say("a", 1);
  await settled();
  await finishSound();
  await finishSound();
  // The turn ends while b0 is still heard, so the phase stays "playing" until that sound is over.
  runtime.onTurnEvent("home", "ada", "turn_completed");
  expect(phase()).toBe("playing");
  await finishSound();
  // An id without "play" is what remains of "home played …": the host hears of a chunk once it has
  // ended, before the next begins.
  const heard = ["a0", "play a1", "a1", "play a2", "a2", "play b0", "b0"];
  expect(take().map((entry) => entry.replace("home played ", ""))).toEqual(heard);
  expect(phase()).toBe("listening");
  await runtime.stopVoice();
  expect([take(), phase(), vi.getTimerCount()]).toEqual([
    ["home is off", "close microphone", "let sleep"],
    "disabled",
    0,
  ]);
});

test("answers that come in one piece, without a word of groups, are heard one after the other", async () => {
  const { runtime, finishSound, take, phase } = await startListening();
  // Two finished sounds are enough for three answers: "silence" is reported as played without a
  // "play" of its own.
  for (const [id, audio] of Object.entries({ a: btoa("a"), silence: "", b: btoa("b") })) {
    runtime.handleAudioOutput("home", { id, audio, format: "pcm", isVoiceMode: true });
  }
  await settled();
  await finishSound();
  await finishSound();
  expect([take(), phase()]).toEqual([
    ["play a", "home played a", "home played silence", "play b", "home played b"],
    "listening",
  ]);
});

test("whoever begins to speak is not talked over, and hears the next answer all the same", async () => {
  const { runtime, say, finishSound, take } = await startListening();
  say("a", 0);
  await settled();
  runtime.onServerSpeechStateChanged("home", true);
  say("a", 1, true); // It was on its way.
  await settled();
  // The a0 that was cut off is not reported as played, although the fake's stop resolves it just
  // as a natural end would.
  expect(take()).toEqual(["play a0"]);
  runtime.onServerSpeechStateChanged("home", false);
  say("b", 0, true);
  await finishSound();
  expect(take()).toContain("play b0");
});

test.for(["keep awake", "home hears ada", "open microphone"])(
  "the microphone is closed and the host off when a start is overtaken at: %s",
  async (at) => {
    const { runtime, device, join, hold, release, take, phase } = prepare();
    const leave = join("home");
    const overtake = async (how: () => unknown) => {
      // Has to be set anew for the second round, because release forgets the hold.
      hold(at);
      const starting = runtime.startVoice("home", "ada");
      await settled();
      await how();
      await settled();
      await release(at);
      await starting;
      return take();
    };
    const stopped = await overtake(() => runtime.stopVoice());
    // Held at "open microphone", the fake opens only after the stop has already closed it. The
    // overtaken start must therefore close it a second time.
    expect([device.isOpen, phase()]).toEqual([false, "disabled"]);
    // Held at "keep awake", the start never gets as far as the host. indexOf then gives -1, and
    // the "home is off" of the stop is enough.
    expect(stopped.lastIndexOf("home is off")).toBeGreaterThan(stopped.indexOf("home hears ada"));
    expect(stopped.at(-1)).toBe("let sleep");

    // Comes last, because without a registered session startVoice would refuse at once.
    await overtake(leave);
    expect([device.isOpen, phase()]).toEqual([false, "disabled"]);
  },
);

test("a start that another host has overtaken takes back only its own part", async () => {
  const { runtime, device, join, hold, release, take } = prepare();
  join("home");
  join("work");
  hold("home hears ada");
  const overtaken = runtime.startVoice("home", "ada");
  await settled();
  await runtime.startVoice("work", "bob");
  take();
  await release("home hears ada");
  await overtaken;
  // No "close microphone" and no "let sleep": both now serve the conversation with work, so the
  // late start only switches off its own host.
  expect([take(), device.isOpen, runtime.isVoiceModeForAgent("work", "bob")]).toEqual([["home is off"], true, true]);
});

test("what fails late ends nothing that has begun since; what fails in time is told", async () => {
  const { runtime, device, capabilities, join, hold, release, phase } = prepare();
  join("home");
  hold("home hears ada");
  const late = runtime.startVoice("home", "ada");
  await settled();
  await runtime.startVoice("home", "bob");
  await release("home hears ada", new Error("Timeout"));
  // Must not throw: the failure belongs to a start that bob's has overtaken.
  await late;
  expect([device.isOpen, phase()]).toEqual([true, "listening"]);

  hold("home hears eve");
  // The catch is attached before the step fails, so the rejection is never without a handler.
  const refused = runtime.startVoice("home", "eve").catch((error: Error) => error.message);
  await settled();
  await release("home hears eve", new Error("No such agent"));
  expect(await refused).toBe("No such agent");
  expect([device.isOpen, phase()]).toEqual([false, "disabled"]);

  // The reason alone blocks the start, though enabled is still true. The anchored pattern also
  // proves that the spaces around it are gone.
  capabilities.voice.voice.reason = " No program for speech. ";
  await expect(runtime.startVoice("home", "ada")).rejects.toThrow(/^No program for speech.$/);
  await expect(runtime.startVoice("moon", "ada")).rejects.toThrow("not ready for host moon");
});

test("another agent of the same host gets neither the old answer nor its sound", async () => {
  const { runtime, say, finishSound, take } = await startListening();
  say("a", 0);
  await settled();
  await runtime.startVoice("home", "bob");
  await finishSound();
  // Neither "home played a0" nor "close microphone" appears: the old answer is dropped, and the
  // microphone is not closed in between.
  expect(take()).toEqual(["play a0", "home is off", "keep awake", "home hears bob", "open microphone"]);
});

test("while the line is down nothing is sent, and afterwards the host is told anew", async () => {
  const { runtime, hold, release, take, phase } = await startListening();
  runtime.updateSessionConnection("home", false);
  runtime.handleCapturePcm(new Uint8Array(2));
  expect([take(), phase()]).toEqual([[], "listening"]);
  runtime.updateSessionConnection("home", true);
  // Checked before anything settles, since the flag is set in the same call and falls once the
  // host has answered.
  expect(runtime.state.getState().isVoiceSwitching).toBe(true);
  await settled();
  runtime.handleCapturePcm(new TextEncoder().encode("back"));
  expect(take()).toEqual(["home hears ada", "home gets back"]);
  expect(runtime.state.getState().isVoiceSwitching).toBe(false);

  vi.spyOn(console, "warn").mockReturnValueOnce();
  runtime.updateSessionConnection("home", false);
  hold("home hears ada");
  runtime.updateSessionConnection("home", true);
  await release("home hears ada", new Error("No such agent"));
  // "home is off" is missing, because a conversation that ends this way is ended on this side
  // alone.
  expect([take(), phase()]).toEqual([["home hears ada", "No such agent", "close microphone", "let sleep"], "disabled"]);
});

test("a lost line leaves nothing hanging: neither an answer that was cut off, nor the sound of work", async () => {
  const { runtime, join, say, finishSound, take, phase } = await startListening();
  runtime.onTranscriptionResult("home", "What is up?");
  say("a", 0);
  say("a", 2, true);
  await settled();
  runtime.updateSessionConnection("home", false);
  await finishSound();
  // The turn still counts as in progress, so the thinking cue is on until the line returns and
  // clears it.
  expect(phase()).toBe("waiting");
  runtime.updateSessionConnection("home", true);
  await settled();
  expect(phase()).toBe("listening");
  say("b", 0, true);
  await settled();
  // a0 was already sounding and may end, but a2 is gone for good: its missing a1 would otherwise
  // block b0.
  expect(take()).toEqual(["play a0", "home played a0", "home hears ada", "play b0"]);

  // Nobody has to wait for a host that is away.
  runtime.updateSessionConnection("home", false);
  join("work");
  await runtime.startVoice("work", "bob");
  expect(take()).toEqual(["keep awake", "work hears bob", "open microphone"]);
});

test("meters follow the microphone, and nothing else does", async () => {
  const { runtime, device, take } = await startListening();
  const drawScreen = vi.fn<() => void>();
  const drawMeter = vi.fn<() => void>();
  runtime.state.subscribe(drawScreen);
  runtime.meter.state.subscribe(drawMeter);
  for (let reading = 0; reading < 1000; reading += 1) {
    runtime.handleCaptureVolume(0.5 + (reading % 2) / 100);
    vi.advanceTimersByTime(12);
  }
  expect(drawScreen).not.toHaveBeenCalled();
  // Ten readings of 12 ms make up the 120 ms between small updates, hence 1000 / 10. The 15 leave
  // room for the first steps up from 0, such as 0.175, which exceed 0.02 and are shown at once.
  expect(drawMeter.mock.calls.length).toBeLessThan(1000 / 10 + 15);
  for (let reading = 0; reading < 1000; reading += 1) {
    runtime.handleCaptureVolume(0);
    vi.advanceTimersByTime(60);
  }
  // Exactly 0 is reached because falling values are rounded down: 0.002 becomes 0.00164, then
  // 0.001, then 0.
  expect(runtime.meter.state.getState().volume).toBe(0);

  runtime.onServerSpeechStateChanged("home", true);
  vi.advanceTimersByTime(300);
  expect(runtime.meter.state.getState()).toMatchObject({ isSpeaking: true, segmentDuration: 300 });
  runtime.toggleMute();
  runtime.handleCaptureVolume(1);
  runtime.handleCapturePcm(new Uint8Array(2));
  // Muting clears the meter, and a level of 1 then counts as 0. The host's last word was that the
  // person speaks, yet isSpeaking stays false while muted.
  expect(runtime.meter.state.getState()).toEqual({ volume: 0, isSpeaking: false, segmentDuration: 0 });
  expect([device.isMuted, take()]).toEqual([true, []]);
});
