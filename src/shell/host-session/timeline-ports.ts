/*
 * Links the timeline messages of one client to the owner of the viewed timelines. Messages come in
 * through the observe port: a stream event goes to voice and turn liveness first if it marks a
 * turn, and then into the owner's queue, while a replacement has the tail fetched again. The ports
 * and the owner need each other, so the ports are built first and reach the owner through a
 * variable that is set afterwards.
 */
import type { DaemonClient } from "@/client/daemon-client";
import type { PayloadOf } from "@/client/message-types";
import type { HostRuntimes } from "@/host-runtime/store/host-runtimes";
import type { TurnEventType, VoiceRuntime } from "@/host-runtime/voice/voice-context";
import type { ViewedTimelineClientPorts } from "@/session/timeline/create-viewed-timeline-owner";
import { deriveAgentStreamTurnLiveness } from "@/session/timeline/stream-turn-liveness";
import { planTimelineTailFetch } from "@/session/timeline/timeline-fetch-plans";
import type { ViewedTimelineOwner } from "@/session/timeline/viewed-timeline-owner";

export type SessionRuntime = Pick<
  HostRuntimes,
  "createViewedTimelineOwner" | "fetchAgentTimeline" | "applyAgentTurnLiveness"
>;

export interface HostTimelines {
  serverId: string;
  client: DaemonClient;
  runtime: SessionRuntime;
  voice: VoiceRuntime | null;
  /** An agent's timeline is up to date: what stood in for it can go. */
  onCatchUpEnded: (agentId: string) => void;
}

/**
 * Checked against TurnEventType where it is built, yet typed as a set of strings so that has
 * accepts any event type.
 */
const turnEvents: ReadonlySet<string> = new Set<TurnEventType>([
  "turn_started",
  "turn_completed",
  "turn_failed",
  "turn_canceled",
]);

/** Follows the timelines that are on screen over this client. The events go to the owner that this gives. */
export function followViewedTimelines(host: HostTimelines): ViewedTimelineOwner {
  const { serverId, client, runtime, voice, onCatchUpEnded } = host;
  const fetchTail = (agentId: string) => runtime.fetchAgentTimeline(serverId, agentId, planTimelineTailFetch());

  function takeStreamEvent({ agentId, event, seq, epoch, ...payload }: PayloadOf<"agent_stream">): void {
    const streamed = { event, seq, epoch, timestamp: new Date(payload.timestamp) };
    if (isTurnEvent(event.type)) {
      voice?.onTurnEvent(serverId, agentId, event.type);
      // Judged from this single event, wrapped in a list because the function takes several.
      runtime.applyAgentTurnLiveness(serverId, agentId, deriveAgentStreamTurnLiveness([streamed]));
    }
    // The owner is declared further down, so no event may arrive before createViewedTimelineOwner
    // has returned.
    owner.enqueueStreamEvent(agentId, streamed);
  }

  const ports: ViewedTimelineClientPorts = {
    observe(agentIds) {
      // The subscription is in place before the owner gets the observation back.
      const observed = client.observeTimeline(agentIds);
      observed.subscribe({
        snapshot() {},
        update(message) {
          if (message.type === "agent_stream") takeStreamEvent(message.payload);
          if (message.type === "agent.timeline.replacement") {
            // Nobody awaits this fetch, so a failure is caught here and logged instead of becoming
            // an unhandled rejection.
            fetchTail(message.payload.agentId).catch((error: unknown) =>
              console.warn("[Session] timeline replacement refresh failed", { serverId, error }),
            );
          }
        },
      });
      return observed;
    },
    reportError: (error) => console.warn("[Session] viewed timeline synchronization failed", { serverId, error }),
    // Gives back the function that cancels the timer.
    schedule(callback, delayMs) {
      const timer = setTimeout(callback, delayMs);
      return () => clearTimeout(timer);
    },
    onCatchUpEnded,
  };
  const owner = runtime.createViewedTimelineOwner(serverId, ports);
  return owner;
}

function isTurnEvent(type: string): type is TurnEventType {
  return turnEvents.has(type);
}
