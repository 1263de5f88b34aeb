/*
 * Checks how the wait for an agent's history begins, is prolonged and ends, with the real session
 * store and fake timers. The tests share one host, agent and key, so the session is made anew
 * around each, and each test must leave no wait behind.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { fetchInitializingAgent } from "./agent-initialization.ts";
import { createInitDeferred, getInitDeferred, getInitKey, resolveInitDeferred } from "./initialization-waits.ts";
import { sessionStore } from "./session-store.ts";
import { planTimelineTailFetch } from "./timeline/timeline-fetch-plans.ts";

const { initializeSession, clearSession, changeAgentTimeline } = sessionStore.getState();
const agent = { serverId: "s", agentId: "a", plan: planTimelineTailFetch() };
const key = getInitKey("s", "a");
/**
 * Undefined for an agent that never began, false for one that began and ended; the tests tell the
 * two apart.
 */
const isInitializing = () => sessionStore.getState().sessions.get("s")?.initializingAgents.get("a");

beforeEach(() => {
  vi.useFakeTimers();
  initializeSession("s", null);
});
afterEach(() => {
  clearSession("s");
  vi.useRealTimers();
});

test("whoever waits for an agent's history learns that it failed", async () => {
  const failed = fetchInitializingAgent(agent, () => Promise.reject(new Error("Gone")));
  // The fetch has run up to its first await, so the wait exists already. It must be taken now,
  // because ending it removes it from the registry.
  const wait = getInitDeferred(key)!.promise;
  expect(isInitializing()).toBe(true);
  await expect(failed).rejects.toThrow("Gone");
  await expect(wait).rejects.toThrow("Gone");
  expect([isInitializing(), getInitDeferred(key), vi.getTimerCount()]).toEqual([false, undefined, 0]);
});

test("a page that does not end the wait gives it another 65 seconds", async () => {
  const fetched = fetchInitializingAgent(
    agent,
    () => new Promise<string>((resolve) => setTimeout(resolve, 60_000, "page")),
  );
  const wait = getInitDeferred(key)!.promise;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await fetched).toBe("page");
  // The page came at 60,000 ms and started the time anew. After 64,999 more the wait still holds;
  // one more millisecond makes 65,000 and ends it.
  await vi.advanceTimersByTimeAsync(64_999);
  expect(isInitializing()).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  await expect(wait).rejects.toThrow("History sync timed out after 65s");
  expect(isInitializing()).toBe(false);
});

test("an agent whose history is there does not begin anew", async () => {
  changeAgentTimeline("s", "a", { record: undefined, submissions: [], synchronized: true });
  await expect(fetchInitializingAgent(agent, () => Promise.reject(new Error("Gone")))).rejects.toThrow("Gone");
  expect([isInitializing(), getInitDeferred(key)]).toEqual([undefined, undefined]);
});

test("a wait that is over can begin again at once", async () => {
  let next: unknown;
  const first = createInitDeferred(key, "tail");
  // Runs once the first wait resolves. Were that wait still registered by then, `next` would be
  // the old one.
  const heard = first.promise.then(() => (next = getInitDeferred(key) ?? createInitDeferred(key, "after")));
  resolveInitDeferred(key);
  await heard;
  expect(next).toBe(getInitDeferred(key));
  expect(next).not.toBe(first);
  resolveInitDeferred(key);
});
