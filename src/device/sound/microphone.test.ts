/*
 * Drives the microphone with a fake recording whose opening can be held back by `permission`. Each
 * user logs the sample count of every piece and each interruption in one list, so the tests check
 * the order as well as the content. `opened` shows which recordings were made and which are still
 * open.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createDeferred, type Deferred } from "@/base/deferred";
import { Microphone, type OpenRecording, type Recording } from "./microphone";

type Listener = Parameters<OpenRecording>[0];

let opened: (Listener & { isOpen: boolean })[];
let permission: Deferred<void> | null;

const openRecording: OpenRecording = async (listener) => {
  await permission?.promise;
  const recording = { ...listener, isOpen: true };
  opened.push(recording);
  const stop: Recording["stop"] = async () => {
    // Arrives while `stop` is under way, so a 7 in `heard` proves that the end of the sound was
    // not lost.
    listener.onSamples(new Float32Array(7), 16_000); // The rest.
    recording.isOpen = false;
  };
  return { stop };
};

function createUser() {
  const heard: (number | string)[] = [];
  return {
    heard,
    onSound: (pcm: Uint8Array) => void heard.push(pcm.length / 2),
    onLevel: () => {},
    onInterruption: () => void heard.push("interrupted"),
  };
}

beforeEach(() => {
  opened = [];
  permission = null;
});

test("the second user interrupts the first, who still gets all of its sound", async () => {
  const microphone = new Microphone(openRecording);
  const [first, second] = [createUser(), createUser()];
  await Promise.all([microphone.start(first), microphone.start(first)]);
  opened[0]!.onSamples(new Float32Array(3), 16_000);
  await microphone.start(second);
  expect(first.heard).toEqual([3, 7, "interrupted"]);
  // The first is no longer the current user, so this must leave the second's recording open.
  await microphone.stop(first);
  expect(opened.map(({ isOpen }) => isOpen)).toEqual([false, true]);

  opened[1]!.onEnd(); // It was unplugged.
  await vi.waitFor(() => expect(second.heard).toEqual([7, "interrupted"]));
});

test("whoever stops before the microphone is open has stopped it", async () => {
  const open = vi.fn<OpenRecording>(openRecording);
  const microphone = new Microphone(open);
  const [first, second] = [createUser(), createUser()];
  permission = createDeferred();
  const starting = microphone.start(first);
  // Without this wait, `stop` would come before the opening had begun, and no recording would have
  // to be closed again.
  await vi.waitFor(() => expect(open).toHaveBeenCalled());
  await microphone.stop(first);
  const next = microphone.start(second);
  permission.resolve();
  await expect(starting).rejects.toThrow("given up");
  await next;
  expect(opened.map(({ isOpen }) => isOpen)).toEqual([false, true]);
  // Even the 7 samples handed over on closing are dropped, since this recording never became the
  // user's.
  expect(first.heard).toEqual([]);
});
