/*
 * Connects to a daemon over a WebSocket and mirrors its agents and one timeline in React state.
 * useLocalHost creates the client and closes it; the other hooks borrow it and end their own
 * subscriptions. Agents start from a snapshot that updates then patch, whereas a timeline is
 * fetched again as a page.
 */
import { useEffect, useState } from "react";
import { newId } from "@/base/random";
import { DaemonClient } from "@/client/daemon-client";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import type { AgentTimelineItem } from "@/protocol/timeline-items";

const { location } = globalThis as { location?: { host: string } };
/** The daemon that served the page, or the one on this device. */
const address = `ws://${location?.host ?? "127.0.0.1:6767"}/ws`;

export function useLocalHost() {
  // The initializer function makes one client for each mount, not one for each render.
  const [client] = useState(() => new DaemonClient({ url: address, clientId: newId(), clientType: "browser" }));
  const [line, setLine] = useState(() => client.getConnectionState());
  useEffect(() => {
    // Listening starts before connecting, so the first changes of state are not missed.
    const stop = client.subscribeConnectionStatus(setLine);
    client.connect().catch(() => {}); // shown as the state of the line
    return () => {
      stop();
      void client.close();
    };
  }, [client]);
  return { client, line };
}

export function useAgents(client: DaemonClient): AgentSnapshotPayload[] {
  const [agents, setAgents] = useState<ReadonlyMap<string, AgentSnapshotPayload>>(new Map());
  useEffect(() => {
    const subscription = client.observeAgents();
    subscription.subscribe({
      snapshot: ({ entries }) => setAgents(new Map(entries.map(({ agent }) => [agent.id, agent]))),
      update(message) {
        if (message.type !== "agent_update") return;
        const { payload } = message;
        // React compares by identity, so the change goes into a copy of the map.
        setAgents((before) => {
          const after = new Map(before);
          if (payload.kind === "upsert") after.set(payload.agent.id, payload.agent);
          else after.delete(payload.agentId);
          return after;
        });
      },
    });
    return () => void subscription.release().catch(() => {});
  }, [client]);
  return [...agents.values()];
}

/** The newest part of an agent's conversation, fetched again whenever something happens in it. */
export function useTimeline(client: DaemonClient, agentId: string | undefined): AgentTimelineItem[] {
  const [items, setItems] = useState<AgentTimelineItem[]>([]);
  useEffect(() => {
    if (!agentId) return;
    const open = new AbortController();
    let isFetching = false;
    let isStale = false;
    // Runs one fetch at a time. Three events during a fetch mark it stale and lead to one more
    // fetch, not three.
    async function refresh(id: string): Promise<void> {
      isStale = true;
      if (isFetching) return;
      isFetching = true;
      while (isStale && !open.signal.aborted) {
        // Cleared before the request, so an event that arrives meanwhile sets it again.
        isStale = false;
        const page = await client.fetchAgentTimeline(id, { limit: 100 }).catch(() => undefined); // the next event tries again
        // Checked again after the wait, so a late page of a previous agent is not shown.
        if (page && !open.signal.aborted) setItems(page.entries.map(({ item }) => item));
      }
      isFetching = false;
    }
    const stop = client.subscribeAgentTimeline(agentId, () => void refresh(agentId));
    void refresh(agentId);
    return () => {
      open.abort();
      stop();
      setItems([]);
    };
  }, [client, agentId]);
  return items;
}
