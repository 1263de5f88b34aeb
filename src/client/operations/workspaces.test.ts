/*
 * Checks the client's workspace calls against a fake daemon line, where `answer` prepares the
 * reply for a message type and `sent` shows what went out. The tests settle which list is asked
 * for again on a new connection, what is refused before anything is sent, and that an error inside
 * an answer can still be a result.
 */
import { expect, test } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";

const page = { entries: [], pageInfo: { nextCursor: null, prevCursor: null, hasMore: false } };

test("a list is followed on every connection, unless it could not be fetched", async () => {
  const { client, lines, line } = createConnectedClient();
  line.answer("fetch_workspaces_response", { ...page, subscriptionId: "s" });
  const { subscription } = await client.fetchWorkspaces({ sort: [], subscribe: {} });
  expect(subscription.subscriptionId).toBe("s");
  // This query has no `sort`, so the single request with `sort: []` expected on the second
  // connection shows that the refused one was not kept.
  line.answer("rpc_error", { error: "No" });
  await expect(client.fetchWorkspaces({ subscribe: {} })).rejects.toThrow("No");

  line.drop();
  client.ensureConnected();
  lines[1]!.introduce();
  expect(lines[1]!.sent()).toMatchObject([{ type: "fetch_workspaces_request", sort: [], subscribe: {} }]);
  await client.close();
});

test("nobody but the host names a subscription", async () => {
  const { client, line } = createConnectedClient();
  await expect(client.fetchWorkspaces({ subscribe: { subscriptionId: "mine" } })).rejects.toThrow(
    "Subscription IDs are assigned by the host",
  );
  expect(line.sent()).toEqual([]);
});

test("a label that breaks its schema is refused at once", () => {
  const { client } = createConnectedClient();
  // The schema error is thrown by the call itself and not through a promise, hence the wrapping
  // function.
  expect(() => client.deleteWorkspaceLabel({ name: 1 as never })).toThrow("name");
});

test("a workspace comes with what is known of it", async () => {
  const { client, line } = createConnectedClient({}, { ownedSubscriptions: true, creationLifecycle: true });
  const source = { kind: "directory", path: "/w" } as const;
  await expect(client.createWorkspace({ source, agent: {} })).rejects.toThrow("createAgent requires provider and cwd");
  expect(line.sent()).toEqual([]);
  line.answer("workspace.create.response", { workspace: null, setupTerminalId: null, error: "Full" });
  // A refusal by the host resolves here; only faulty arguments, as above, reject.
  await expect(client.createWorkspace({ source }, "r")).resolves.toEqual({
    requestId: "r",
    workspace: null,
    setupTerminalId: null,
    error: "Full",
  });
});
