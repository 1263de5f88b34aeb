import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createConnectedClient, type FakeLine } from "../../../tests/fakes/daemon-line.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const tell = (line: FakeLine, news: string, payload: object, dictationId = "d") =>
  line.say({ type: `dictation_stream_${news}`, payload: { dictationId, ...payload } });
const failure = { error: "No model", retryable: false };

test("a dictation has started once the daemon acknowledges the start, not a chunk or another dictation", async () => {
  const { client, line } = createConnectedClient();
  const started = vi.fn<() => void>();
  const start = client.startDictationStream("d", "audio/pcm").then(started);
  tell(line, "ack", { ackSeq: 0 });
  tell(line, "ack", { ackSeq: -1 }, "another");
  tell(line, "error", failure, "another");
  await vi.advanceTimersByTimeAsync(0);
  expect(started).not.toHaveBeenCalled();
  tell(line, "ack", { ackSeq: -1 });
  await start;
});

test.each<[string, (line: FakeLine) => void, string]>([
  ["the daemon says so", (line) => tell(line, "error", failure), "No model"],
  ["nothing comes", () => vi.advanceTimersByTime(30_000), "Timeout waiting for message (30000ms)"],
  ["the line goes", (line) => line.drop("Bye"), "Bye"],
])("a start fails when %s", async (_, happen, error) => {
  const { client, line } = createConnectedClient();
  const start = client.startDictationStream("d", "audio/pcm");
  happen(line);
  await expect(start).rejects.toThrow(error);
});

test("the text ends a dictation at any time, and nothing keeps waiting", async () => {
  const { client, line } = createConnectedClient();
  const timers = vi.getTimerCount();
  for (const accepted of [false, true]) {
    const finish = client.finishDictationStream("d", 3);
    if (accepted) tell(line, "finish_accepted", { timeoutMs: 2000 });
    await vi.advanceTimersByTimeAsync(1);
    tell(line, "final", { text: "Hello" });
    await expect(finish).resolves.toEqual({ dictationId: "d", text: "Hello" });
    expect(vi.getTimerCount()).toBe(timers);
  }
});

test.each([
  ["as long as the daemon asked for, and a little", 2000, 7000, 7000],
  ["long when the daemon says nothing", null, 60_000 + 300_000, 300_000],
])("a finished dictation's text is waited for %s", async (_, timeoutMs, endsAfterMs, budgetMs) => {
  const { client, line } = createConnectedClient();
  setInterval(() => line.receive('{"type":"pong"}'), 1000);
  const ended = vi.fn<(error: Error) => void>();
  client.finishDictationStream("d", 3).catch(ended);
  if (timeoutMs) tell(line, "finish_accepted", { timeoutMs });
  await vi.advanceTimersByTimeAsync(endsAfterMs - 1);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toHaveBeenCalledWith(new Error(`Timeout waiting for dictation finalization (${budgetMs}ms)`));
});
