import { joinRun } from "../../base/join-run.ts";
import type { DaemonClient } from "../../client/daemon-client.ts";
import { DaemonConnectionError } from "../../client/errors.ts";
import { getNextRetryDelayMs } from "../timeline/catch-up-decision.ts";
import {
  planTimelineResumeFetch,
  planTimelineTailFetch,
  type TimelineFetchPlan,
} from "../timeline/timeline-fetch-plans.ts";
import { providerSubagentKey, providerSubagentStore } from "./provider-subagent-store.ts";
import { epochOf, type ProviderSubagentPage } from "./subagent-timeline.ts";

type ListClient = Pick<DaemonClient, "listProviderSubagents">;

const underWay = new WeakMap<ListClient, Map<string, Promise<void>>>();

/** Fetches the parent's list into the store. Calls meanwhile get the same answer. */
export function refreshProviderSubagents(client: ListClient, serverId: string, parentAgentId: string): Promise<void> {
  const requests = underWay.get(client) ?? new Map<string, Promise<void>>();
  underWay.set(client, requests);
  return joinRun(requests, `${serverId}\0${parentAgentId}`, async () => {
    const { subagents } = await client.listProviderSubagents(parentAgentId);
    providerSubagentStore.getState().replaceList(serverId, parentAgentId, subagents);
  });
}

/** Keeps the newest part of a subagent's conversation complete, until the returned function is called. */
export function observeProviderSubagentTimeline({
  client,
  serverId,
  parentAgentId,
  subagentId,
  limit,
  reportError,
}: {
  client: Pick<DaemonClient, "fetchProviderSubagentTimeline">;
  serverId: string;
  parentAgentId: string;
  subagentId: string;
  limit: number;
  reportError: (error: unknown) => void;
}): () => void {
  const key = providerSubagentKey(serverId, parentAgentId, subagentId);
  const readTimeline = () => providerSubagentStore.getState().timelines.get(key);
  const needsRefresh = () => readTimeline()?.needsRefresh === true;
  let isActive = true;
  let isFetching = false;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let retryDelayMs: number | undefined;

  async function fetchPage({ direction, cursor }: TimelineFetchPlan): Promise<ProviderSubagentPage> {
    const page = await client.fetchProviderSubagentTimeline(parentAgentId, subagentId, { direction, cursor, limit });
    if (isActive) providerSubagentStore.getState().replaceTimeline(serverId, page);
    return page;
  }

  /** Goes on from what is held. After a long absence, the newest page takes its place. */
  async function catchUp(): Promise<void> {
    const before = readTimeline();
    const held = before?.cursor;
    const { direction, hasNewer } = await fetchPage(planTimelineResumeFetch(held));
    const now = readTimeline();
    const hasGoneOn = isActive && now?.cursor !== held;
    // What streamed in before the page told of another epoch was not taken.
    if (hasGoneOn && before && epochOf(now) !== epochOf(before)) return catchUp();
    if (direction !== "after" || !hasNewer || !hasGoneOn) return;
    await fetchPage(planTimelineTailFetch());
    await catchUp(); // Where the newest page met what is held, it was not taken.
  }

  async function refresh(): Promise<void> {
    if (!isActive || isFetching || retry) return;
    const held = readTimeline()?.cursor;
    isFetching = true;
    let isStuck: boolean;
    try {
      await catchUp();
      isStuck = needsRefresh() && readTimeline()?.cursor === held;
    } catch (error) {
      isStuck = true;
      if (!(error instanceof DaemonConnectionError)) reportError(error);
    }
    isFetching = false;
    if (!isActive) return;
    if (!isStuck) {
      retryDelayMs = undefined;
      if (needsRefresh()) await refresh();
      return;
    }
    // Every word that comes asks for what is missing. A host that does not have it gets time.
    retryDelayMs = getNextRetryDelayMs(retryDelayMs);
    retry = setTimeout(() => {
      retry = undefined;
      void refresh();
    }, retryDelayMs);
  }

  const unsubscribe = providerSubagentStore.subscribe(() => {
    if (needsRefresh()) void refresh();
  });
  void refresh();
  return () => {
    isActive = false;
    clearTimeout(retry);
    unsubscribe();
  };
}
