import type { LiveTimelineEvent } from "./sequencing-gate.ts";
import type { TurnLivenessEvent } from "./turn-liveness.ts";

/** What live events say of an agent's turn. It counts at once, whatever place the events have in the timeline. */
export function deriveAgentStreamTurnLiveness(
  events: readonly Pick<LiveTimelineEvent, "event" | "timestamp">[],
): TurnLivenessEvent[] {
  return events.flatMap(({ event, timestamp }): TurnLivenessEvent[] => {
    switch (event.type) {
      case "turn_started":
        return [{ type: "stream_open", turn: { turnId: event.turnId ?? null, startedAt: timestamp } }];
      case "turn_completed":
      case "turn_failed":
      case "turn_canceled":
        return [{ type: "stream_close", turnId: event.turnId ?? null }];
      default:
        return [];
    }
  });
}
