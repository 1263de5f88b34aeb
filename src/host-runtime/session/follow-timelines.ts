/*
 * Links one host's timeline messages to the owner that keeps the timelines on screen. The owner
 * asks through the callbacks given here: which agents are in demand, which page to fetch, whom to
 * observe. What the observation delivers flows back into that same owner, either as a queued
 * stream event or as a fresh fetch of the tail. On the way, events that begin or end a turn also
 * reach the voice runtime and the directory, and once an agent has caught up, its waiting messages
 * are drained.
 */
import type { PayloadOf } from "@/client/message-types";
import type { DirectorySync } from "@/replica/directory/directory-sync";
import { parseTime } from "@/session/parse-time";
import { markTurnStopped } from "@/session/stopped-turns";
import { createViewedTimelineOwner, type TimelineReplica } from "@/session/timeline/create-viewed-timeline-owner";
import { deriveAgentStreamTurnLiveness } from "@/session/timeline/stream-turn-liveness";
import { planTimelineTailFetch } from "@/session/timeline/timeline-fetch-plans";
import type { ViewedTimelineOwner } from "@/session/timeline/viewed-timeline-owner";
import type { TurnEventType } from "../voice/voice-runtime";
import { hostPorts } from "./host-ports";
import type { HostWithClient } from "./host-work";
import { drainQueuedAgentMessage } from "./queue-drain";

export interface FollowedHost extends HostWithClient {
  directory: Pick<DirectorySync, "setAgentRouteDemand" | "fetchTimeline" | "applyAgentTurnLiveness">;
  replica: TimelineReplica;
}

/**
 * Typed as a set of strings so that `has` takes any event type, while the inner type argument
 * still rejects a misspelt entry.
 */
const turnEvents: ReadonlySet<string> = new Set<TurnEventType>([
  "turn_started",
  "turn_completed",
  "turn_failed",
  "turn_canceled",
]);

/** Follows the timelines that are on screen over this client: each event goes to its agent's timeline. */
export function followTimelines({ serverId, client, directory, replica }: FollowedHost): ViewedTimelineOwner {
  // Passes a turn event on to voice and directory before the event is queued, so neither has to
  // wait for the timeline to be written.
  function takeStreamEvent({ agentId, event, seq, epoch, ...payload }: PayloadOf<"agent_stream">): void {
    // An event whose time can't be parsed counts as having happened now.
    const streamed = { event, seq, epoch, timestamp: parseTime(payload.timestamp) ?? new Date() };
    if (isTurnEvent(event.type)) {
      hostPorts.voice.current?.onTurnEvent(serverId, agentId, event.type);
      directory.applyAgentTurnLiveness(agentId, deriveAgentStreamTurnLiveness([streamed]));
    }
    if (event.type === "turn_canceled") markTurnStopped({ serverId, agentId, turnId: event.turnId });
    timelines.enqueueStreamEvent(agentId, streamed);
  }

  // The callbacks refer to `timelines` itself, which works because they use it only when a message
  // comes in. A message delivered before this call has returned would throw.
  const timelines = createViewedTimelineOwner({
    serverId,
    replica,
    replaceDemandedAgentIds: (agentIds) => directory.setAgentRouteDemand(agentIds),
    requestPage: (agentId, plan) => directory.fetchTimeline(agentId, plan),
    observe(agentIds) {
      const observed = client.observeTimeline(agentIds);
      observed.subscribe({
        snapshot() {},
        update(message) {
          if (message.type === "agent_stream") takeStreamEvent(message.payload);
          if (message.type === "agent.timeline.replacement") {
            const { agentId } = message.payload;
            // The old pages belong to a timeline that was replaced, so the newest page is fetched
            // instead of waiting for further events.
            timelines.fetchPage(agentId, planTimelineTailFetch()).catch((error: unknown) => {
              console.warn("[Session] timeline replacement refresh failed", { serverId, error });
              // Unlike the request that has failed, this one is repeated. Nothing else would bring the page of an idle
              // agent.
              timelines.recoverGap(agentId, undefined);
            });
          }
        },
      });
      // The owner gets the observation itself and not just its messages.
      return observed;
    },
    reportError: (error) => console.warn("[Session] viewed timeline synchronization failed", { serverId, error }),
    // First what stood in for the timeline can go, then the queue is drained without waiting for
    // it.
    onCatchUpEnded(agentId) {
      hostPorts.timelineCaughtUp.current?.(serverId, agentId);
      void drainQueuedAgentMessage(serverId, agentId);
    },
  });
  return timelines;
}

function isTurnEvent(type: string): type is TurnEventType {
  return turnEvents.has(type);
}
