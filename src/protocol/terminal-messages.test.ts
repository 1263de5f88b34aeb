/*
 * Parses terminal messages with the schemas of a whole session, so the valid cases also show that
 * the session accepts these message types.
 */
import { expect, test } from "vitest";
import { SessionInboundMessageSchema, SessionOutboundMessageSchema } from "./session-messages.ts";

/**
 * Leaves out `slot` and `error`, the two fields that the cases vary.
 */
const subscribed = (payload: object) => ({
  type: "subscribe_terminal_response",
  payload: { requestId: "r", terminalId: "t", ...payload },
});
const activity = (fields: object) => ({
  type: "create_terminal_response",
  payload: { requestId: "r", terminal: { id: "t", name: "t", cwd: "/", activity: fields }, error: null },
});

// Slots end at 255. With a null `error` and no slot neither form of the answer fits: one lacks its
// slot, the other wants a text. An activity can do without `state`, which has a fallback, but not
// without `changedAt`.
test.each([
  ["the last slot", subscribed({ slot: 255, error: null }), true],
  ["a slot too high", subscribed({ slot: 256, error: null }), false],
  ["a failure", subscribed({ error: "gone" }), true],
  ["neither slot nor failure", subscribed({ error: null }), false],
  ["an activity", activity({ changedAt: 1 }), true],
  ["an activity of no time", activity({ state: "idle" }), false],
])("from the daemon, %s: valid %s", (_, message, valid) => {
  expect(SessionOutboundMessageSchema.safeParse(message).success).toBe(valid);
});

/**
 * Zero rows are refused for a new terminal, yet pass in a resize, which takes any number.
 */
const size = { rows: 0, cols: 80 };

test.each([
  ["a terminal without rows", { type: "create_terminal_request", requestId: "r", cwd: "/", size }, false],
  [
    "a view without rows",
    { type: "terminal_input", terminalId: "t", message: { type: "resize", ...size, intent: "claim" } },
    true,
  ],
])("from the client, %s: valid %s", (_, message, valid) => {
  expect(SessionInboundMessageSchema.safeParse(message).success).toBe(valid);
});

test("the directory of a list of terminals counts, and a capture comes without escape sequences", () => {
  // Differs from the payload's "/" on purpose: the record's own `cwd` must be gone after the
  // parse.
  const terminals = [{ id: "t", name: "t", cwd: "/other" }];
  expect(SessionOutboundMessageSchema.parse({ type: "terminals_changed", payload: { cwd: "/", terminals } })).toEqual({
    type: "terminals_changed",
    payload: { cwd: "/", terminals: [{ id: "t", name: "t" }] },
  });
  expect(
    SessionInboundMessageSchema.parse({ type: "capture_terminal_request", requestId: "r", terminalId: "t" }),
  ).toMatchObject({ stripAnsi: true });
});
