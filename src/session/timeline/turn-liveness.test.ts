/*
 * Puts single events through reduceTurnLiveness and compares the turn that comes out, then reads
 * two turns through resolveTurnPresentation. The first table checks the value of the next turn;
 * the second checks that an event without effect gives back the very object passed in. Open turns
 * share one start time, so the results rest on phase, turn id and cancellation request.
 */
import { expect, test } from "vitest";
import {
  reduceTurnLiveness,
  resolveTurnPresentation,
  TURN_LIVENESS_IDLE,
  type TurnLiveness,
  type TurnLivenessEvent,
} from "./turn-liveness.ts";

const startedAt = new Date(1);
const open = (turnId: string | null, cancellationRequestId: number | null = null): TurnLiveness => {
  return { phase: "open", turnId, startedAt, cancellationRequestId };
};

test.each<[TurnLiveness, TurnLivenessEvent, TurnLiveness]>([
  [TURN_LIVENESS_IDLE, { type: "stream_open", turn: { turnId: "a", startedAt } }, open("a")],
  [open("a"), { type: "stream_close", turnId: "a" }, TURN_LIVENESS_IDLE],
  [open("a"), { type: "cancellation_started", requestId: 2 }, open("a", 2)],
  [open("a", 2), { type: "cancellation_settled", requestId: 2 }, open("a")],
  // A request to stop outlives news of its own turn, but not the turn.
  [open(null, 2), { type: "snapshot", activeTurn: { turnId: "a", startedAt } }, open("a", 2)],
  [open("a", 2), { type: "stream_open", turn: { turnId: "b", startedAt } }, open("b")],
  [open("a", 2), { type: "snapshot", activeTurn: null }, TURN_LIVENESS_IDLE],
])("%o after %o is %o", (turn, event, next) => {
  expect(reduceTurnLiveness(turn, event)).toEqual(next);
});

test.each<[TurnLiveness, TurnLivenessEvent]>([
  [TURN_LIVENESS_IDLE, { type: "snapshot", activeTurn: null }],
  [TURN_LIVENESS_IDLE, { type: "stream_close", turnId: null }],
  [open("b"), { type: "stream_close", turnId: "a" }],
  [open("a", 2), { type: "cancellation_settled", requestId: 1 }],
  [open("a", 2), { type: "snapshot", activeTurn: { turnId: "a", startedAt: new Date(1) } }],
])("%o stays the same object after %o", (turn, event) => {
  // toBe asks for identity. The last row brings another Date of the same millisecond, which
  // openTurn compares by getTime, so the old turn is returned.
  expect(reduceTurnLiveness(turn, event)).toBe(turn);
});

test("a prompt on its way is work, but nothing that could be stopped or steered yet", () => {
  // An idle turn has no id to aim a stop at, and isActive comes from the submissions flag alone.
  expect(resolveTurnPresentation(TURN_LIVENESS_IDLE, true)).toMatchObject({ isActive: true, turnId: null });
  expect(resolveTurnPresentation(open("a", 2), false)).toMatchObject({ isActive: true, isCancelling: true });
});
