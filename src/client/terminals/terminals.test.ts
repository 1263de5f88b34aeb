/*
 * Drives terminal subscriptions from the client down to encoded frames on fake lines. The helpers
 * play the daemon: `openSlot` answers the latest request with a slot, and `type` sends output into
 * one. The tests then check who hears which frame across reconnection, exit, abort, sharing and
 * refusal, and which requests the daemon gets to see.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createConnectedClient, type FakeLine } from "../../../tests/fakes/daemon-line.ts";
import { encodeTerminalStreamFrame, TerminalStreamOpcode } from "../../protocol/wire/terminal-stream-frame.ts";
import type { TerminalStreamMessage } from "./terminal-stream-router.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const subscribeType = "subscribe_terminal_request";
const releaseType = "subscription.release.request";
/**
 * Moves the clock by nothing, but lets pending promise steps run, such as those before a request
 * is sent or a release goes out.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);
const data = Uint8Array.of(7);
const output = { terminalId: "t", type: "output", data };
const state = { rows: 1, cols: 1, grid: [[{ char: "x" }]], scrollback: [], cursor: { row: 0, col: 0 } };

/** Opens the slot that the daemon gives with its answer to the last subscription. */
function openSlot(line: FakeLine, slot: number) {
  // The answer has to carry the id of the request it belongs to, so a subscription request must
  // have been sent before this is called. Slot 1 gets the subscription id "s1".
  const { requestId } = line.sent(subscribeType).at(-1)!;
  const payload = { requestId, terminalId: "t", slot, subscriptionId: `s${slot}`, error: null };
  line.say({ type: "subscribe_terminal_response", payload });
}

function type(line: FakeLine, slot: number) {
  line.receive(encodeTerminalStreamFrame({ opcode: TerminalStreamOpcode.Output, slot, data }));
}

test("what a terminal shows arrives on its slot, and on the next one after a reconnection, until it exits", async () => {
  const { client, line, lines, logger } = createConnectedClient();
  const heard: unknown[] = [];
  const terminal = client.observeTerminal("t", (message) => {
    heard.push(message);
    // Thrown for every message, to show that a failing callback is logged and still gets the next
    // message.
    throw new Error("mine");
  });
  const exited = vi.fn<(message: unknown) => void>();
  // A second listener on the same subscription, there to prove that the exit reaches it before the
  // release clears the listeners.
  terminal.subscribe({ snapshot() {}, update: exited });
  await settled();
  openSlot(line, 1);
  line.receive(encodeTerminalStreamFrame({ opcode: TerminalStreamOpcode.Snapshot, slot: 1, state }));
  line.receive(encodeTerminalStreamFrame({ opcode: TerminalStreamOpcode.Restore, slot: 1, data }));
  // Nobody is attached to slot 2 yet, so this frame is dropped.
  type(line, 2);
  line.drop();
  await vi.advanceTimersByTimeAsync(1500);
  const next = lines[1]!;
  next.introduce();
  // Slot 1 belonged to the old connection. Until the new answer assigns slot 2, output on the new
  // line reaches nobody.
  type(next, 1);
  openSlot(next, 2);
  type(next, 2);
  expect(heard).toEqual([
    { terminalId: "t", type: "snapshot", state },
    { terminalId: "t", type: "restore", data },
    output,
  ]);
  // One for each of the three messages heard: the snapshot, the restore and the output after the
  // reconnection.
  expect(logger.error).toHaveBeenCalledTimes(3);

  next.say({ type: "terminal_stream_exit", payload: { terminalId: "t", subscriptionId: "s2" } });
  // Sent before the queued release has run: the exit alone must already have detached the slot, so
  // the count stays at three.
  type(next, 2);
  expect([heard.length, exited.mock.calls.length]).toEqual([3, 1]);
  await settled();
  expect(next.sent(releaseType)).toMatchObject([{ subscriptionId: "s2" }]);
});

test("an abort ends it: before the start with an error, during the start without a slot", async () => {
  const { client, line } = createConnectedClient();
  const heard = vi.fn<(message: TerminalStreamMessage) => void>();
  const signal = AbortSignal.abort(new Error("Never mind"));
  // Thrown by the call itself, so no request goes out for this one; the list of sent types at the
  // end has a single subscription request.
  expect(() => client.observeTerminal("t", heard, { signal })).toThrow("Never mind");
  const controller = new AbortController();
  client.observeTerminal("t", heard, { signal: controller.signal });
  await settled();
  controller.abort();
  // The answer comes after the abort. Its id is still needed to give the subscription back, but
  // the slot is never attached, so the output that follows is not heard.
  openSlot(line, 1);
  type(line, 1);
  await settled();
  expect([line.sent().map((message) => message.type), heard.mock.calls]).toEqual([[subscribeType, releaseType], []]);
});

test("two who follow one terminal may share its slot, and a listener hears it once", async () => {
  const { client, line } = createConnectedClient();
  const heard = vi.fn<(message: TerminalStreamMessage) => void>();
  const event = client.waitForTerminalStreamEvent(({ terminalId }) => terminalId === "t");
  client.onTerminalStreamEvent(heard);
  // Both subscriptions get slot 1 under different ids, and the router keeps them apart by id.
  for (const subscriptionId of ["a", "b"]) {
    line.answer("subscribe_terminal_response", { terminalId: "t", slot: 1, subscriptionId, error: null });
    await expect(client.subscribeTerminal("t")).resolves.toMatchObject({ slot: 1, subscription: { subscriptionId } });
  }
  type(line, 1);
  // One frame matches two attachments, yet it is turned into one message and passed to the general
  // listeners once.
  expect(heard.mock.calls).toEqual([[output]]);
  await expect(event).resolves.toEqual(output);
});

test("a terminal that is refused is not asked for again", async () => {
  const { client, line, lines } = createConnectedClient();
  line.answer("subscribe_terminal_response", { terminalId: "t", error: "No such terminal" });
  await expect(client.subscribeTerminal("t")).rejects.toThrow(`No such terminal requestType=${subscribeType}`);
  line.drop();
  await vi.advanceTimersByTimeAsync(1500);
  lines[1]!.introduce();
  // The failed start ended the interest in this terminal, so the new connection has nothing to
  // restore.
  expect(lines[1]!.sent()).toEqual([]);
});

test("an event that does not come is not waited for any longer", async () => {
  const { client } = createConnectedClient();
  const event = client.waitForTerminalStreamEvent(() => true);
  // The expectation comes first, so the rejection has a handler by the time the clock reaches 5000
  // ms.
  await Promise.all([
    expect(event).rejects.toThrow("Timeout waiting for terminal stream event (5000ms)"),
    vi.advanceTimersByTimeAsync(5000),
  ]);
});
