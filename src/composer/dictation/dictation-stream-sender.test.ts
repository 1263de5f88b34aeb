/*
 * Checks how the sender splits, repeats and gives up on a recording, against a played host that
 * notes each chunk it gets. Fake timers drive both the zero-delay turns between chunks and the
 * 30-second limit on silence.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createPlayedDictationHost } from "../../../tests/fakes/played-dictation-host";
import { DictationStreamSender } from "./dictation-stream-sender";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function createSender(segments = 0) {
  const host = createPlayedDictationHost();
  let ids = 0;
  const sender = new DictationStreamSender({
    client: host.client,
    format: "pcm",
    createDictationId: () => `stream ${(ids += 1)}`,
  });
  // Without a connection `enqueueSegment` just stores, so no stream opens by itself and each test
  // chooses when the first one starts.
  host.isConnected = false;
  for (let at = 0; at < segments; at += 1) sender.enqueueSegment(String(at));
  host.isConnected = true;
  return { host, sender };
}

test("a long recording goes out in turns and whole; with another client all of it goes out again", async () => {
  const { host, sender } = createSender(300);
  await sender.restartStream("reconnect");
  expect(host.chunks.length).toBe(128);
  await vi.advanceTimersToNextTimerAsync();
  // The second turn brings 128 + 128 = 256 chunks; the one timer left is for the remaining 44.
  expect([host.chunks.length, vi.getTimerCount()]).toEqual([256, 1]);
  await vi.runAllTimersAsync();
  const whole = Array.from({ length: 300 }, (_, seq) => ["stream 1", seq, String(seq)]);
  expect(host.chunks).toEqual(whole);

  const next = createPlayedDictationHost();
  // A new client drops the stream but not the segments, so the last number stays 299. The next
  // segment then opens a stream that starts again from 0.
  sender.setClient(next.client);
  expect([sender.getDictationId(), sender.getFinalSeq()]).toEqual([null, 299]);
  sender.enqueueSegment("300");
  await vi.runAllTimersAsync();
  expect(next.chunks.map(([, , segment]) => segment)).toEqual([...whole.map(([, , segment]) => segment), "300"]);
});

test("it waits while the host makes progress, and no longer than half a minute without", async () => {
  const { host, sender } = createSender(3);
  host.acknowledges = false;
  // The catch is attached at once, because the rejection comes while the timers are being
  // advanced.
  const failed = sender.finish(2).catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(29_000);
  host.acknowledge(sender.getDictationId()!, 1);
  await vi.advanceTimersByTimeAsync(20_000);
  // What is older, or of another stream, is no progress.
  host.acknowledge(sender.getDictationId()!, 0);
  // Neither acknowledgement restarts the wait. The last progress was at 29 seconds, so time runs
  // out at 59: 29 + 20 + 10.
  host.acknowledge("stream 0", 2);
  expect(sender.getDictationId()).toBe("stream 1");
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await failed).toBe("Timed out waiting for dictation stream delivery");
  expect([sender.getDictationId(), sender.getFinalSeq()]).toEqual([null, 2]);

  host.acknowledges = true;
  expect(await sender.finish(2)).toMatchObject({ dictationId: "stream 2", text: "0 1 2" });
});

test("a start that settles late touches nothing, and a cancel that fails still ends the stream", async () => {
  const { host, sender } = createSender(1);
  host.holdStarts = true;
  const late = sender.restartStream("start");
  const newer = sender.restartStream("reconnect");
  // The newer stream settles first. When the older one then fails, its id is no longer the current
  // one, so the error reaches its caller but leaves the new stream alone.
  host.settleStart("stream 2");
  await newer;
  host.settleStart("stream 1", new Error("Too late"));
  await expect(late).rejects.toThrow("Too late");
  expect(host.chunks).toEqual([["stream 2", 0, "0"]]);
  expect(sender.getDictationId()).toBe("stream 2");

  vi.spyOn(host.client, "cancelDictationStream").mockImplementation(() => {
    throw new Error("Transport not connected");
  });
  expect(() => sender.cancel()).toThrow("Transport not connected");
  expect(sender.getDictationId()).toBeNull();
});
