/*
 * Plays whole dictations against a fake microphone and a played host, and checks the state, the
 * texts and the errors that come out. Most of the cases are about operations that overlap:
 * pressing twice, losing the line, or cancelling while something is still pending. Fake timers
 * stand in for the duration clock and the sender's waits.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDeferred, type Deferred } from "@/base/deferred";
import { createPlayedDictationHost } from "../../../tests/fakes/played-dictation-host";
import { Dictation } from "./dictation";
import type { DictationAudioListener } from "./dictation-audio-source";

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Builds a dictation that already follows a connected host. `opening` can hold back the start of
 * the microphone, and `say` speaks straight to the listener whether or not the microphone is open,
 * so it is up to `Dictation` to refuse sound it no longer wants.
 */
function prepare() {
  const host = createPlayedDictationHost();
  const microphone = {
    isOpen: false,
    opening: null as Deferred<void> | null,
    listener: null as DictationAudioListener | null,
  };
  const transcripts: string[] = [];
  const errors: string[] = [];
  const dictation = new Dictation({
    createAudioSource(listener) {
      microphone.listener = listener;
      return {
        async start() {
          await microphone.opening?.promise;
          microphone.isOpen = true;
        },
        async stop() {
          // A last segment arrives during the stop. Confirming must therefore take sound until the
          // stop has resolved, which is why the expected texts finish with "end".
          if (microphone.isOpen) listener.onPcmSegment("end");
          microphone.isOpen = false;
        },
      };
    },
    onTranscript: (text) => transcripts.push(text),
    onError: ({ message }) => errors.push(message),
    canStart: () => true,
    canConfirm: () => host.isConnected,
  });
  dictation.follow(host.client);
  const say = (...words: string[]) => words.forEach((word) => microphone.listener!.onPcmSegment(word));
  const { getState } = dictation.state;
  return { host, microphone, dictation, transcripts, errors, say, getState };
}

test("what is said becomes text, also what was said while the line was down", async () => {
  const { host, microphone, dictation, transcripts, say, getState } = prepare();
  host.setConnected(false);
  // The first call sets the status to "recording" before it waits for anything, so the second one
  // returns at once.
  await Promise.all([dictation.startDictation(), dictation.startDictation()]);
  say("one", "two");
  host.setConnected(true);
  await vi.advanceTimersByTimeAsync(65_000);
  say("three");
  expect(getState()).toMatchObject({ status: "recording", isRecording: true, duration: 65 });
  // The second call finds `isProcessing` already set, so there is one transcript and not two.
  await Promise.all([dictation.confirmDictation(), dictation.confirmDictation()]);
  expect([microphone.isOpen, transcripts]).toEqual([false, ["one two three end"]]);
  expect(getState()).toMatchObject({ status: "idle", isRecording: false, isProcessing: false, duration: 0 });
  expect(vi.getTimerCount()).toBe(0);
});

test("a line that is lost while the host gets ready costs nothing of the recording", async () => {
  const { host, dictation, transcripts, errors, say, getState } = prepare();
  // The start fails and the line is gone with it. `hasAnotherWay` is then true, as a later
  // connection can carry the recording, so `startDictation` swallows the error and goes on
  // recording.
  vi.spyOn(host.client, "startDictationStream").mockImplementationOnce(async () => {
    host.setConnected(false);
    throw new Error("The connection was lost.");
  });
  await dictation.startDictation();
  say("one");
  expect([getState().status, errors]).toEqual(["recording", []]);
  host.setConnected(true);
  await dictation.confirmDictation();
  expect(transcripts).toEqual(["one end"]);
});

test("a cancelled dictation is over: no other stream, no text, and the next one can begin", async () => {
  const { host, microphone, dictation, transcripts, errors, say, getState } = prepare();
  host.holdStarts = true;
  // Not awaited: it stays pending until the held start of the stream is settled further down.
  const starting = dictation.startDictation();
  await vi.advanceTimersByTimeAsync(0);
  // The stream has an id but is not ready, so the segment stays in the sender and must be gone
  // after the cancel.
  say("secret");
  // What is pressed after it comes too late.
  await Promise.all([dictation.cancelDictation(), dictation.confirmDictation(), dictation.interruptDictation("Left")]);
  expect([microphone.isOpen, getState().status, host.cancelled.length]).toEqual([false, "idle", 1]);

  host.holdStarts = false;
  await dictation.startDictation();
  // The first stream fails long after its dictation was cancelled. Its id and its attempt have
  // both been overtaken, so it neither reports an error nor disturbs the second stream.
  host.settleStart(host.cancelled[0]!, new Error("Timeout waiting for message (30000ms)"));
  await starting;
  say("open");
  await dictation.confirmDictation();
  expect([transcripts, errors]).toEqual([["open end"], []]);
  expect(host.chunks.map(([, , segment]) => segment)).toEqual(["open", "end"]);
});

test("the microphone closes although it was still opening when nobody wanted it any more", async () => {
  const { microphone, dictation, errors, getState } = prepare();
  microphone.opening = createDeferred();
  const starting = dictation.startDictation();
  // Ends the dictation before the microphone has opened. When the start then resolves, the
  // overtaken attempt stops at `assertCurrent`, before it would set `isRecording` or start the
  // clock.
  dictation.end();
  microphone.opening.resolve();
  await starting;
  expect([getState().isRecording, vi.getTimerCount(), errors]).toEqual([false, 0, []]);
});

test("a recording that failed is kept until it is retried or dropped", async () => {
  const { host, microphone, dictation, transcripts, errors, say, getState } = prepare();
  await dictation.startDictation();
  say("precious");
  host.failure = "The speech model is missing.";
  // Does not reject: the failure goes to the state and to `onError`. The status is "failed" and
  // not "idle" because there are segments to keep.
  await dictation.confirmDictation();
  expect(getState()).toMatchObject({ status: "failed", error: "The speech model is missing." });
  host.failure = null;
  // The microphone is not used again. The stored segments, with the "end" from the first stop, go
  // out on a fresh stream, so "end" appears once.
  await dictation.retryFailedDictation();
  expect([transcripts, getState().status]).toEqual([["precious end"], "idle"]);

  await dictation.startDictation();
  say("half");
  microphone.listener!.onInterruption();
  // The listener does not wait for the interruption to be handled, so this lets its pending steps
  // run.
  await vi.advanceTimersByTimeAsync(0);
  expect(getState().status).toBe("failed");
  expect(errors).toEqual(["The speech model is missing.", "Dictation was interrupted by another audio source."]);
  dictation.discardFailedDictation();
  expect(getState()).toMatchObject({ status: "idle", error: null });
});

test("what the host has understood so far stands in for a final text that is blank", async () => {
  const { host, dictation, transcripts, say } = prepare();
  await dictation.startDictation();
  say(" ");
  // A partial text counts when its id is that of the current stream; this one is ignored.
  host.understand("another stream", "wrong");
  host.understand(host.chunks[0]![0], " so far ");
  // The blank text trims to nothing, so the partial one is taken, trimmed as well. It has to be
  // read before the state goes back to idle, which empties it.
  vi.spyOn(host.client, "finishDictationStream").mockResolvedValue({ dictationId: "", text: " " });
  await dictation.confirmDictation();
  expect(transcripts).toEqual(["so far"]);
});
