import { expect, test } from "vitest";
import { deriveAgentScreenViewState, type AgentScreenInput } from "./agent-screen-state.ts";
import type { ChatAgent } from "./chat-agent.ts";

const agent = { id: "a", cwd: "/w", archivedAt: null } as ChatAgent;
const synced: AgentScreenInput = {
  agent,
  missingAgentState: null,
  connection: "online",
  visibilityCatchUpStatus: "ready",
  visibilityCatchUpError: null,
  hasHydratedHistoryBefore: true,
  isJustCreated: false,
};
const lost = { kind: "error" as const, message: "Gone" };
const failed = { visibilityCatchUpStatus: "error" as const, visibilityCatchUpError: "Gone" };

test.each<[string, Partial<AgentScreenInput>, object]>([
  ["an agent that nobody knows yet", { agent: null }, { kind: "resolving" }],
  ["one that cannot be asked for", { agent: null, missingAgentState: lost }, lost],
  ["the same, once it was shown", { missingAgentState: lost }, { kind: "ready", agent, sync: "failed" }],
  ["one that is gone", { missingAgentState: { kind: "not_found" } }, { kind: "not_found" }],
  ["one whose host is being reached", { connection: "connecting", ...failed }, { sync: "reconnecting" }],
  ["an archived one", { connection: "connecting", agent: { ...agent, archivedAt: new Date(0) } }, { sync: "idle" }],
  ["one with news on the way", { visibilityCatchUpStatus: "pending" }, { sync: "updating" }],
  ["one that was just made", { visibilityCatchUpStatus: "pending", isJustCreated: true }, { sync: "idle" }],
  ["one whose news did not come", failed, { sync: "failed", historyError: null }],
  [
    "one of which nothing is here",
    { hasHydratedHistoryBefore: false, ...failed },
    { sync: "failed", historyError: "Gone" },
  ],
  [
    "an archived one of which nothing is here",
    { agent: { ...agent, archivedAt: new Date(0) }, hasHydratedHistoryBefore: false, ...failed },
    { sync: "idle", historyError: "Gone" },
  ],
])("%s", (_, input, shown) => {
  expect(deriveAgentScreenViewState({ ...synced, ...input })).toMatchObject(shown);
});
