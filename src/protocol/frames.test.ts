import { expect, test } from "vitest";
import { validateWSOutboundMessage, WSInboundMessageSchema } from "./frames.ts";

const session = (message: unknown) => ({ type: "session", message });
const pong = { requestId: "r", serverReceivedAt: 1, serverSentAt: 2 };

test.each([
  ["a frame pong", { type: "pong" }, true],
  ["a session pong in its frame", session({ type: "pong", payload: pong }), true],
  ["a session pong without its frame", { type: "pong.response", payload: pong }, false],
  ["a message of the other direction", session({ type: "ping", requestId: "r" }), false],
  ["a message that only resembles one", session({ type: "agent_list", payload: { agents: [] } }), false],
  ["no message", { type: "session" }, false],
  ["no record", [], false],
  ["a way in that no client knows", { type: "hello.rejected", reason: "password_required", accepts: ["key"] }, false],
])("%s: valid %s", (_, frame, valid) => {
  expect(validateWSOutboundMessage(frame).success).toBe(valid);
});

test("unlisted keys are dropped from closed records and kept in open ones", () => {
  const message = { type: "status", payload: { status: "new", extra: 1 }, extra: 2 };
  expect(validateWSOutboundMessage(session(message))).toEqual({
    success: true,
    data: session({ type: "status", payload: { status: "new", extra: 1 } }),
  });
  const hello = {
    type: "hello",
    clientId: "c",
    clientType: "mobile",
    protocolVersion: 1,
    capabilities: { later: true },
  };
  expect(WSInboundMessageSchema.parse(hello)).toEqual(hello);
});

test("an error names what is wrong and repeats nothing that was received", () => {
  const secret = "ruvak://pair#secret";
  const frames = [
    session({ type: secret }),
    session({ type: "rpc_error", payload: { requestId: "r", error: [secret] } }),
    { type: "hello.rejected", reason: secret, accepts: [secret] },
  ];
  for (const frame of frames) {
    const result = validateWSOutboundMessage(frame);
    const message = result.success ? "" : result.error.message;
    expect(message).toMatch(/^[\w.]+: .{5,200}$/);
    expect(message).not.toContain(secret);
  }
});
