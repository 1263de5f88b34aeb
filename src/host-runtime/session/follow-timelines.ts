import type { DaemonClient } from "@/client/daemon-client";
import type { PayloadOf } from "@/client/message-types";
import type { DirectorySync } from "@/replica/directory/directory-sync";
import { markTurnStopped } from "@/session/stopped-turns";
import { createViewedTimelineOwner, type TimelineReplica } from "@/session/timeline/create-viewed-timeline-owner";
import { deriveAgentStreamTurnLiveness } from "@/session/timeline/stream-turn-liveness";
import { planTimelineTailFetch } from "@/session/timeline/timeline-fetch-plans";
import type { ViewedTimelineOwner } from "@/session/timeline/viewed-timeline-owner";
import type { TurnEventType } from "../voice/voice-runtime";
import type { HostPorts } from "./host-ports";

export interface FollowedHost {
  serverId: string;
  client: DaemonClient;
  directory: Pick<DirectorySync, "setAgentRouteDemand" | "fetchTimeline" | "applyAgentTurnLiveness">;
  replica: TimelineReplica;
  /** The agent is idle: what waits for that can be sent. */
  drainQueuedAgentMessage: (agentId: string) => void;
  ports: HostPorts;
}

const turnEvents: ReadonlySet<string> = new Set<TurnEventType>([
  "turn_started",
  "turn_completed",
  "turn_failed",
  "turn_canceled",
]);

/** Follows the timelines that are on screen over this client: each event goes to its agent's timeline. */
export function followTimelines(host: FollowedHost): ViewedTimelineOwner {
  const { serverId, client, directory, replica, drainQueuedAgentMessage, ports } = host;

  function takeStreamEvent({ agentId, event, seq, epoch, ...payload }: PayloadOf<"agent_stream">): void {
    const streamed = { event, seq, epoch, timestamp: new Date(payload.timestamp) };
    if (isTurnEvent(event.type)) {
      ports.voice.current?.onTurnEvent(serverId, agentId, event.type);
      directory.applyAgentTurnLiveness(agentId, deriveAgentStreamTurnLiveness([streamed]));
    }
    if (event.type === "turn_canceled") markTurnStopped({ serverId, agentId, turnId: event.turnId });
    timelines.enqueueStreamEvent(agentId, streamed);
  }

  const timelines = createViewedTimelineOwner({
    serverId,
    replica,
    replaceDemandedAgentIds: (agentIds) => directory.setAgentRouteDemand(agentIds),
    drainQueuedAgentMessage,
    requestPage: (agentId, plan) => directory.fetchTimeline(agentId, plan),
    ports: {
      observe(agentIds) {
        const observed = client.observeTimeline(agentIds);
        observed.subscribe({
          snapshot() {},
          update(message) {
            if (message.type === "agent_stream") takeStreamEvent(message.payload);
            if (message.type === "agent.timeline.replacement") {
              timelines
                .fetchPage(message.payload.agentId, planTimelineTailFetch())
                .catch((error: unknown) =>
                  console.warn("[Session] timeline replacement refresh failed", { serverId, error }),
                );
            }
          },
        });
        return observed;
      },
      reportError: (error) => console.warn("[Session] viewed timeline synchronization failed", { serverId, error }),
      schedule(callback, delayMs) {
        const timer = setTimeout(callback, delayMs);
        return () => clearTimeout(timer);
      },
      onCatchUpEnded: (agentId) => ports.timelineCaughtUp.current?.(serverId, agentId),
    },
  });
  return timelines;
}

function isTurnEvent(type: string): type is TurnEventType {
  return turnEvents.has(type);
}
