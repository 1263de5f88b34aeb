import type { DaemonClient } from "@/client/daemon-client";
import type { TimelinePageOptions } from "@/client/operations/timelines";
import type { TimelinePage } from "@/session/timeline/timeline-page";

const underWay = new WeakMap<DaemonClient, Map<string, Promise<TimelinePage>>>();

/** Whoever wants the same part of the same timeline at the same time gets the same answer. */
export function fetchAgentTimelineOnce(
  client: DaemonClient,
  agentId: string,
  request: TimelinePageOptions,
): Promise<TimelinePage> {
  const fetches = underWay.get(client) ?? new Map<string, Promise<TimelinePage>>();
  underWay.set(client, fetches);
  const key = `${agentId}:${JSON.stringify(request)}`;
  const known = fetches.get(key);
  if (known) return known;
  const fetch = client.fetchAgentTimeline(agentId, request).finally(() => fetches.delete(key));
  fetches.set(key, fetch);
  return fetch;
}
