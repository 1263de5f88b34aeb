import { expect, test } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";
import type { DaemonClient } from "../daemon-client.ts";

const done = { cwd: "/w", success: false, error: { code: "UNKNOWN", message: "No" } };
const noSchedules = { schedules: [], error: null };

test.each<[string, (client: DaemonClient) => Promise<unknown>, request: object, answer: string, payload: object]>([
  ["dots", (client) => client.checkoutRefresh("/w", "r"), { cwd: "/w" }, "checkout.refresh.response", done],
  ["underscores", (client) => client.checkoutPull("/w", "r"), { cwd: "/w" }, "checkout_pull_response", done],
  ["slashes", (client) => client.scheduleList("r"), {}, "schedule/list/response", noSchedules],
])("an answer is known by its request's name: %s", async (_, call, request, answer, payload) => {
  const { client, line } = createConnectedClient();
  line.answer(answer, payload);
  await expect(call(client)).resolves.toEqual({ requestId: "r", ...payload });
  expect(line.sent()).toEqual([expect.objectContaining({ requestId: "r", ...request })]);
});

test.each([
  [{ accepted: true, title: "New", error: null }, "resolves", { title: "New" }],
  [{ accepted: false, title: null, error: "Taken" }, "rejects", new Error("Taken")],
  [{ accepted: false, title: null, error: null }, "rejects", new Error("setWorkspaceTitle rejected")],
] as const)("a refusal becomes an error: %o %s", async (answer, settles, result) => {
  const { client, line } = createConnectedClient();
  line.answer("workspace.title.set.response", { workspaceId: "w", ...answer });
  await expect(client.setWorkspaceTitle("w", "New"))[settles].toEqual(result);
});
