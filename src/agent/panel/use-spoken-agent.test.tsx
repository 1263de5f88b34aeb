/*
 * Plays one turn of an agent through the hook, with a question in the middle and different
 * endings, and compares everything announced with what is expected. The conversation is written
 * straight into the session store, while the turn and the permissions come in as props. Timers are
 * faked, because the answer is spoken only after a short delay.
 */
import { renderHook } from "@testing-library/react";
import { expect, onTestFinished, test, vi } from "vitest";
import "@/i18n/i18n";
import type { DaemonClient } from "@/client/daemon-client";
import type { PendingPermissionEntry } from "@/session/session-state";
import { sessionStore } from "@/session/session-store";
import type { StreamItem } from "@/session/timeline/stream-item";
import { RetainedPanelActivity } from "@/ui/retained-panel";
import { useSpokenAgent } from "./use-spoken-agent";

/**
 * vi.mock is moved above the imports, so the mock it refers to has to be hoisted as well.
 */
const announce = vi.hoisted(() => vi.fn<(text: string) => void>());
vi.mock("@/device/announce", () => ({ announce }));

const input = { questions: [{ question: "Which port?", header: "Port", options: [], multiSelect: false }] };
const request = { id: "q", provider: "p", kind: "question" as const, name: "Ask", input };
const asking = new Map([["q", { key: "q", agentId: "a", request }]]);
const prompt = { kind: "user_message" };
/**
 * The notification has no error level, so it is passed over and "Done." still counts as the last
 * thing said.
 */
const answer = [{ kind: "assistant_message", text: "Done." }, { kind: "notification" }];
const failure = [{ kind: "notification", level: "error", message: "No credit left" }];

const queued = { kind: "user_message" };

test.each([
  [true, answer, ["The agent asks: Which port?", "The agent has answered: Done."]],
  [true, failure, ["The agent asks: Which port?", "No credit left"]],
  [false, answer, []],
  // The next message goes out at once.
  [true, [...answer, queued], ["The agent asks: Which port?", "The agent has answered: Done."]],
  [true, [queued], ["The agent asks: Which port?"]],
])("what an agent asks and answers is said aloud, on screen: %s, %j", (isSeen, end, said) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The mock is shared by all cases; calls left from an earlier one would end up in the
  // comparison.
  announce.mockClear();
  const { initializeSession } = sessionStore.getState();
  initializeSession("s", {} as Partial<DaemonClient> as DaemonClient);
  const session = sessionStore.getState().sessions.get("s")!;
  const hold = (items: object[]) => {
    const agentStreamTail = new Map([["a", items as StreamItem[]]]);
    sessionStore.setState({ sessions: new Map([["s", { ...session, agentStreamTail }]]) });
  };
  hold([prompt]);

  const place = { serverId: "s", agentId: "a" };
  const { rerender } = renderHook(useSpokenAgent, {
    initialProps: { ...place, isTurnActive: true, permissions: new Map<string, PendingPermissionEntry>() },
    wrapper: ({ children }) => <RetainedPanelActivity active={isSeen}>{children}</RetainedPanelActivity>,
  });
  rerender({ ...place, isTurnActive: true, permissions: asking });
  rerender({ ...place, isTurnActive: false, permissions: new Map() });
  // The host tells of the end at once, and its last words are gathered first.
  hold([prompt, ...end]);
  // The new turn ends the wait early. With the answer and the queued message there, the last but
  // one is "Done."; with the queued message alone it is the first prompt, and nothing more is
  // said.
  if (end.includes(queued)) rerender({ ...place, isTurnActive: true, permissions: new Map() });
  vi.runAllTimers();
  expect(announce.mock.calls.flat()).toEqual(said);
});
