import { createDeferred, type Deferred } from "../base/deferred.ts";
import type { TimelineFetchPlan } from "./timeline/timeline-fetch-plans.ts";

export const INIT_TIMEOUT_MS = 65_000;

/** The wait for the history of an agent that is being opened. */
export interface InitDeferred extends Deferred<void> {
  timeoutId: ReturnType<typeof setTimeout> | null;
  /** Of the request that began it: only a page in that direction can end it. */
  requestDirection: TimelineFetchPlan["direction"];
}

/** One for each agent of a host, shared by all who wait. */
const waits = new Map<string, InitDeferred>();

export function getInitKey(serverId: string, agentId: string): string {
  return `${serverId}:${agentId}`;
}

export function getInitDeferred(key: string): InitDeferred | undefined {
  return waits.get(key);
}

/** To be called only when `getInitDeferred` finds none. */
export function createInitDeferred(key: string, requestDirection: InitDeferred["requestDirection"]): InitDeferred {
  const wait: InitDeferred = { ...createDeferred(), timeoutId: null, requestDirection };
  waits.set(key, wait);
  return wait;
}

/** Starts the time anew, each time that there is progress. */
export function refreshInitTimeout({
  key,
  onTimeout,
  timeoutMs = INIT_TIMEOUT_MS,
}: {
  key: string;
  onTimeout: () => void;
  timeoutMs?: number;
}): void {
  const wait = waits.get(key);
  if (!wait) return;
  clearTimeout(wait.timeoutId ?? undefined);
  wait.timeoutId = setTimeout(onTimeout, timeoutMs);
}

export function resolveInitDeferred(key: string): void {
  takeOut(key)?.resolve();
}

export function rejectInitDeferred(key: string, error: Error): void {
  takeOut(key)?.reject(error);
}

/** Removed before it settles, since those who waited may begin anew. */
function takeOut(key: string): InitDeferred | undefined {
  const wait = waits.get(key);
  clearTimeout(wait?.timeoutId ?? undefined);
  waits.delete(key);
  return wait;
}
