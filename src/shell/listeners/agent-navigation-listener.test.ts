/*
 * Runs followAgentNavigation against a stubbed desktop bridge and fake timers, so that the one
 * second between two attempts can be checked to the millisecond. The stub records the listeners
 * and the calls of ready, and a mocked navigateToAgent shows which agents were opened.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { followAgentNavigation } from "./agent-navigation-listener";

const { navigateToAgent } = vi.hoisted(() => ({ navigateToAgent: vi.fn<(place: object) => void>() }));
vi.mock("expo-router", () => ({ router: {} }));
vi.mock("@/panels/panel-state/uncover-screen", () => ({ uncoverScreen() {} }));
vi.mock("@/replica/opening-workspaces/go-to-agent", () => ({ navigateToAgent }));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A shell that says what it has kept for the page in the order given. */
function createShell(...answers: (() => Promise<unknown>)[]) {
  const listeners = new Set<(event: unknown) => void>();
  const on = (_name: string, listener: (event: unknown) => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };
  // Each call uses up one answer. Once they are used up it gives undefined, which opens nothing.
  const ready = vi.fn<() => Promise<unknown> | undefined>(() => answers.shift()?.());
  vi.stubGlobal("desktop", { platform: "linux", events: { on }, agentNavigation: { ready } });
  return { listeners, ready };
}

const refuse = () => Promise.reject(new Error("not yet"));

test("an agent that the shell was asked for before the page was there is opened, however late the shell is", async () => {
  const { listeners, ready } = createShell(refuse, async () => ({ serverId: " s ", agentId: "a" }));
  const stop = followAgentNavigation();
  await vi.advanceTimersByTimeAsync(999);
  expect(ready).toHaveBeenCalledOnce();
  // The refused attempt has taken its listener away again; otherwise the retry would add a second
  // one and each event would open the agent twice.
  expect(listeners.size).toBe(0);
  await vi.advanceTimersByTimeAsync(1);
  // The retry is due at 1000 ms, and the spaces around the server id are gone.
  expect(navigateToAgent.mock.calls).toEqual([[{ serverId: "s", agentId: "a" }]]);

  for (const tell of listeners) {
    tell({ payload: { serverId: "s", agentId: " " } });
    tell({ payload: { serverId: "s", agentId: "b" } });
  }
  // One call for the pending agent and one for b: the event with a blank agent id is passed over.
  expect(navigateToAgent).toHaveBeenCalledTimes(2);
  stop();
  expect(listeners.size).toBe(0);
});

test("nothing is tried again once the listener has gone", async () => {
  const { ready } = createShell(refuse);
  const stop = followAgentNavigation();
  await vi.advanceTimersByTimeAsync(500);
  // Halfway through the wait, so a timer is pending that has to be cleared.
  stop();
  await vi.advanceTimersByTimeAsync(5000);
  expect(ready).toHaveBeenCalledOnce();
});
