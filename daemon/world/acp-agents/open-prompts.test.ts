import type { StopReason } from "@agentclientprotocol/sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDeferred } from "../../../src/base/deferred.ts";
import { OpenPrompts } from "./open-prompts.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function prepare() {
  let isAsking = false;
  const prompts = new OpenPrompts(() => isAsking);
  const send = () => {
    const answer = createDeferred<{ stopReason: StopReason }>();
    const heard = vi.fn<() => void>();
    const refused = vi.fn<() => void>();
    prompts.add(answer.promise, { heard, refused });
    return { heard, refused, end: (stopReason: StopReason = "end_turn") => answer.resolve({ stopReason }) };
  };
  let ended: StopReason | undefined;
  const begin = (...how: Parameters<OpenPrompts["begin"]>) => {
    ended = undefined;
    prompts.begin(...how);
    void prompts.ended.then((reason) => (ended = reason));
  };
  /** How the turn has ended, a while later. */
  const after = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return ended;
  };
  return { prompts, send, begin, after, setAsking: (is: boolean) => (isAsking = is) };
}

test("a turn lasts until the last answer, also where the second prompt stops the first", async () => {
  const { prompts, send, begin, after } = prepare();
  begin();
  const [first, second] = [send(), send()];
  first.end("cancelled");
  expect(await after(600)).toBeUndefined(); // It has yet to begin with the second.
  expect(first.refused).toHaveBeenCalled(); // It had not begun with the first either.
  prompts.noteWork();
  expect(await after(600)).toBeUndefined();
  second.end();
  expect(await after(0)).toBe("end_turn");
});

test("whichever prompt is never answered, silence ends the turn, and the next one ends with its own answer", async () => {
  for (const isFirstAnswered of [true, false]) {
    const { prompts, send, begin, after, setAsking } = prepare();
    begin();
    const [first, second] = [send(), send()];
    prompts.noteWork();
    (isFirstAnswered ? first : second).end();
    setAsking(true);
    expect(await after(60)).toBeUndefined();
    setAsking(false);
    expect(await after(5)).toBe("end_turn");
    begin();
    const third = send();
    // An agent that hands out its answers in turn gives this one to who has waited longest.
    (isFirstAnswered ? third : first).end();
    expect(await after(0)).toBe("end_turn");
    expect(prompts.mayGoOn).toBe(true);
  }
});

test("an agent that goes on after all has a turn again, and none after a stop", async () => {
  const { prompts, send, begin, after } = prepare();
  begin();
  const [first, second] = [send(), send()];
  prompts.noteWork();
  first.end();
  await after(5);
  expect(prompts.mayGoOn).toBe(true);
  begin("again");
  expect(await after(10)).toBeUndefined();
  second.end();
  expect(await after(0)).toBe("end_turn");
  begin();
  const [third] = [send(), send()];
  prompts.stop();
  third.end("cancelled");
  expect(await after(1)).toBe("cancelled");
  expect(prompts.mayGoOn).toBe(false);
});

test("it is heard once the agent speaks after the earlier answer, and never by a stop", async () => {
  const { prompts, send, begin, after } = prepare();
  begin();
  const [first, second, third] = [send(), send(), send()];
  prompts.noteWork();
  expect(second.heard).not.toHaveBeenCalled();
  first.end();
  await after(0);
  prompts.noteWork();
  expect(second.heard).toHaveBeenCalled();
  prompts.stop();
  second.end("cancelled");
  third.end("cancelled");
  expect(await after(0)).toBe("cancelled");
  expect(third.heard).not.toHaveBeenCalled();
});

test("what is cancelled by a later prompt, or dropped with a refusal, was not heard", async () => {
  const { prompts, send, begin, after } = prepare();
  begin();
  const [first, second, third] = [send(), send(), send()];
  second.end("cancelled");
  await after(0);
  expect(second.refused).toHaveBeenCalled();
  prompts.noteRefusal();
  first.end("cancelled");
  expect(await after(0)).toBe("cancelled");
  expect(third.refused).toHaveBeenCalled();
  for (const { heard } of [second, third]) expect(heard).not.toHaveBeenCalled();
  expect(prompts.mayGoOn).toBe(true);
});

test("what an agent does by itself lasts until it says that it is at rest, and it hears a message only after that", async () => {
  const { prompts, send, begin, after } = prepare();
  prompts.noteState(true);
  expect(prompts.mayGoOn).toBe(true);
  begin("again");
  expect(await after(60)).toBeUndefined();
  prompts.noteState(false);
  prompts.noteWork(); // Its last words can be late.
  expect(await after(0.1)).toBeUndefined();
  prompts.noteState(true); // It goes on with the next thing.
  const first = send();
  expect(prompts.hasQueue).toBe(true);
  prompts.noteWork();
  expect(first.heard).not.toHaveBeenCalled();
  prompts.noteState(false);
  const second = send();
  prompts.noteState(true);
  prompts.noteWork();
  expect(first.heard).toHaveBeenCalled();
  first.end();
  expect(await after(60)).toBeUndefined();
  prompts.noteState(false); // It has taken the second in.
  expect(await after(5)).toBe("end_turn");
  expect(second.heard).toHaveBeenCalled();
  expect(prompts.mayGoOn).toBe(false);
});

test("an agent that was at rest as it got a message is not taken to be done with it", async () => {
  const { prompts, send, begin, after } = prepare();
  prompts.noteState(true);
  begin();
  const first = send();
  prompts.noteState(false);
  expect(await after(2)).toBeUndefined();
  prompts.noteState(true);
  expect(await after(60)).toBeUndefined();
  first.end();
  expect(await after(0)).toBe("end_turn");
});
