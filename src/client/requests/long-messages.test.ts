/*
 * Sends long messages over a simulated slow line, on fake time. Frames arrive one after another,
 * and pings are answered only once they arrive, so an upload that fills the line would show as
 * late answers. The tests check what may overtake a long message, what has to wait for it, and
 * that liveness checks still work.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createConnectedClient, type FakeLine } from "../../../tests/fakes/daemon-line.ts";
import { decodeMessagePart } from "../../protocol/wire/message-part-frame.ts";

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

/** A line that needs a second for 50 KB, and answers pings at their place behind what was sent before. */
function slowLine() {
  const made = createConnectedClient({}, { messageParts: true });
  const { line } = made;
  let freeAt = 0;
  const travel = (length: number, arrive: () => void) => {
    // Fifty units a millisecond, starting when the line is free: two frames of 5,000 sent at time
    // 0 arrive at 100 and 200.
    freeAt = Math.max(freeAt, Date.now()) + length / 50;
    setTimeout(arrive, freeAt - Date.now());
  };
  // The fake's own `send` still runs first, so frames are recorded when they are sent, not when
  // they arrive.
  const send = line.send.bind(line);
  line.send = (frame) => {
    send(frame);
    travel(frame.length, () => answer(line, frame));
  };
  return made;
}

function answer(line: FakeLine, frame: string | Uint8Array): void {
  if (typeof frame !== "string") return;
  const { type, message } = JSON.parse(frame) as { type: string; message?: { type: string; requestId: string } };
  // Two kinds of ping: the bare one of the connection, and the session request behind
  // `client.ping`, which needs its id back.
  if (type === "ping") line.receive('{"type":"pong"}');
  if (message?.type === "ping") {
    const payload = { requestId: message.requestId, serverReceivedAt: 0, serverSentAt: 0 };
    line.say({ type: "pong", payload });
  }
}

function assemble(line: FakeLine): { message: { text: string } } | undefined {
  // The bytes are joined before they are decoded, because a part may end in the middle of a
  // character.
  const parts = line.binaryFrames.map((bytes) => decodeMessagePart(bytes)!);
  if (!parts.at(-1)?.isLast) return undefined;
  return JSON.parse(Buffer.concat(parts.map(({ payload }) => payload)).toString()) as { message: { text: string } };
}

test("whatever is said while a picture goes up goes in between, but what comes after it in the conversation", async () => {
  const { client, line } = slowLine();
  // Nine bytes in each repetition (2, 3 and 4), so 1.8 MB in all: about 36 seconds on this line,
  // far from done when the ping is sent.
  const text = "ä€😀".repeat(200_000);
  client.sendAgentMessage("a", text).catch(() => {});
  client.sendAgentMessage("a", "And this").catch(() => {});
  await vi.advanceTimersByTimeAsync(10_000);
  const answered = vi.fn<() => void>();
  void client.ping().then(answered);
  await vi.advanceTimersByTimeAsync(1500);
  // The ping waits only for the parts already on their way, not for the whole text.
  expect(answered).toHaveBeenCalledOnce();
  // The second message is short, but of the same kind, so it has not gone out either.
  expect([assemble(line), line.sent("send_agent_message_request")]).toEqual([undefined, []]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(decodeMessagePart(line.binaryFrames.at(-1)!)?.isLast).toBe(true);
});

test("a stop ends at once what the agent is at, and then what it was told before the stop", async () => {
  const { client, line } = slowLine();
  const order: unknown[] = [];
  line.onRequest = ({ agentId, text = "stop" }) => {
    // Last parts sent so far, which is the number of long messages that are complete.
    const longOnes = line.binaryFrames.filter((bytes) => decodeMessagePart(bytes)?.isLast);
    if (agentId) order.push([agentId, text, longOnes.length]);
  };
  for (const agentId of ["a", "b"]) client.sendAgentMessage(agentId, "x".repeat(200_000)).catch(() => {});
  // Agent "a" has a message in the queue, so its stop goes out twice. Agent "c" has none, so one
  // is enough.
  for (const agentId of ["a", "c"]) client.cancelAgent(agentId).catch(() => {});
  client.sendAgentMessage("a", "Go on").catch(() => {});
  await vi.advanceTimersByTimeAsync(30_000);
  // The queue runs: the text for "a", its second stop, the text for "b", "Go on". Hence one
  // complete message before that stop, and two before "Go on".
  expect(order).toEqual([
    ["a", "stop", 0],
    ["c", "stop", 0],
    ["a", "stop", 1],
    ["a", "Go on", 2],
  ]);
});

test("a line that falls silent after a picture is given up as soon as any other", async () => {
  const { client, line } = slowLine();
  client.sendAgentMessage("a", "x".repeat(3_200_000)).catch(() => {});
  // The text alone takes 64 seconds. Staying connected that long shows that pongs still come
  // through during the upload.
  await vi.advanceTimersByTimeAsync(70_000);
  expect(client.isConnected).toBe(true);
  expect(assemble(line)?.message.text.length).toBe(3_200_000);
  // Frames now vanish without an answer, as on a dead line.
  line.send = () => {};
  await vi.advanceTimersByTimeAsync(50_000);
  expect(line.closedWith).toEqual([1001, "Liveness check timed out"]);
});
