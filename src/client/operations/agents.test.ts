import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot.ts";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const agent = createAgentSnapshot();

test("what the daemon says of a change is passed on where there is a use for it", async () => {
  const { client, line } = createConnectedClient();
  const notice = { type: "info", message: "Next turn" };
  line.answer("set_agent_mode_response", { agentId: "a", accepted: true, error: null, notice });
  await expect(client.setAgentMode("a", "plan")).resolves.toEqual(notice);
  line.answer("set_agent_mode_response", { agentId: "a", accepted: false, error: null });
  await expect(client.setAgentMode("a", "plan")).rejects.toThrow("setAgentMode rejected");
});

test.each([
  [{ agent, error: null }, "resolves", { agent, project: null }],
  [{ agent: null, error: null }, "resolves", null],
  [{ agent: null, error: "Broken" }, "rejects", new Error("Broken")],
] as const)("an agent is there, unknown or out of reach: %o %s", async (answer, settles, result) => {
  const { client, line } = createConnectedClient();
  line.answer("fetch_agent_response", answer);
  await expect(client.fetchAgent("a"))[settles].toEqual(result);
});

test("an import that fails says why, and one that is done gives the agent", async () => {
  const { client, line } = createConnectedClient();
  const source = { provider: "claude", sessionId: "s" };
  line.answer("status", { status: "agent_create_failed", error: "No such session" });
  await expect(client.importAgent(source)).rejects.toThrow("No such session");
  line.answer("status", { status: "agent_resumed", agentId: "a", agent });
  await expect(client.importAgent(source)).resolves.toEqual(agent);
});

test("a permission is answered when that agent's resolution comes", async () => {
  const { client, line } = createConnectedClient();
  const response = { behavior: "allow" } as const;
  const answered = client.respondToPermissionAndWait("a", "p", response);
  for (const [agentId, requestId] of [
    ["a", "other"],
    ["b", "p"],
    ["a", "p"],
  ]) {
    line.say({ type: "agent_permission_resolved", payload: { agentId, requestId, resolution: response } });
  }
  await expect(answered).resolves.toEqual({ agentId: "a", requestId: "p", resolution: response });
});

test("waiting for the end of a turn leaves the daemon time to say that there was none", async () => {
  const { client, line } = createConnectedClient();
  const keepAlive = setInterval(() => line.receive('{"type":"pong"}'), 5000);
  await Promise.all([
    expect(client.waitForFinish("a", 1000)).rejects.toThrow("Timeout waiting for message (6000ms)"),
    vi.advanceTimersByTimeAsync(6000),
  ]);
  clearInterval(keepAlive);
});

test.each<[string, (line: ReturnType<typeof createConnectedClient>["line"]) => void, number]>([
  [
    "an update",
    (line) => line.say({ type: "agent_update", payload: { kind: "upsert", agent: { ...agent, title: "T" } } }),
    0,
  ],
  [
    "asking again",
    (line) => line.answer("fetch_agent_response", { agent: { ...agent, title: "T" }, error: null }),
    250,
  ],
])("an agent that is waited for is found by %s", async (_, happen, after) => {
  const { client, line } = createConnectedClient();
  line.answer("fetch_agent_response", { agent, error: null });
  const found = client.waitForAgentUpsert("a", ({ title }) => title === "T", 1000);
  await vi.advanceTimersByTimeAsync(100);
  happen(line);
  await vi.advanceTimersByTimeAsync(after);
  await expect(found).resolves.toMatchObject({ title: "T" });
  const asked = line.sent().length;
  await vi.advanceTimersByTimeAsync(1000);
  expect(line.sent().length).toBe(asked);
});

test("an agent that never comes is not waited for for ever", async () => {
  const { client, line } = createConnectedClient();
  line.answer("rpc_error", { error: "No" });
  await Promise.all([
    expect(client.waitForAgentUpsert("a", () => true, 1000)).rejects.toThrow("Timed out waiting for agent a"),
    vi.advanceTimersByTimeAsync(1000),
  ]);
});
