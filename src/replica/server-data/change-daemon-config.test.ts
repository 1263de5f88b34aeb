/*
 * Runs `changeDaemonConfig` against a fake host that keeps its configuration in memory and counts
 * how often it is asked for it. Appending letters makes a lost or misordered change visible in the
 * final text.
 */
import { QueryClient } from "@tanstack/query-core";
import { expect, test, vi } from "vitest";
import type { MutableDaemonConfig } from "@/protocol/daemon-config";
import { changeDaemonConfig } from "./change-daemon-config";
import { invalidateServerDataQueriesAfterReconnect } from "./invalidate-after-reconnect";

/**
 * Hoisted because `vi.mock` is moved above the imports, and its factory reads this object.
 */
const host = vi.hoisted(() => ({ isConnected: true, config: {} as object, questions: 0 }));
vi.mock("@/session/require-client", () => ({
  requireClient: () => ({
    isConnected: host.isConnected,
    getDaemonConfig: async () => ({ config: host.config, questions: (host.questions += 1) }),
    patchDaemonConfig: async (patch: object) => ({ config: (host.config = { ...host.config, ...patch }) }),
  }),
}));

test("a change is built on what the host has, also right after a line was cut, and asks for it only then", async () => {
  const place = { queryClient: new QueryClient(), serverId: "s" };
  const add = (text: string) =>
    changeDaemonConfig(place, ({ appendSystemPrompt = "" }: Partial<MutableDaemonConfig>) => ({
      appendSystemPrompt: appendSystemPrompt + text,
    }));
  // Started together, yet "b" must build on the "a" that the first patch stored; only the first
  // asks the host.
  await Promise.all([add("a"), add("b")]);
  host.isConnected = false;
  await expect(add("-")).rejects.toThrow(/not connected/);
  host.config = { appendSystemPrompt: "others" };
  host.isConnected = true;
  await invalidateServerDataQueriesAfterReconnect(place);
  await Promise.all([add("c"), add("d")]);
  // The reconnect made the held "ab" old, so "c" asks again and finds "others". Its patch stores a
  // fresh "othersc", on which "d" builds without a third question.
  expect(host).toMatchObject({ config: { appendSystemPrompt: "otherscd" }, questions: 2 });
});
