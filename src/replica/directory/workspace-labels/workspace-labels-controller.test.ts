/*
 * Runs the controller against a fake connection and collects every host state that it publishes.
 * Updates are pushed with sequence numbers, and the cursors of the list requests show from where
 * the controller asked again. The cases cover repeats, gaps, a lost host, and requests that are
 * refused or cannot be sent.
 */
import { expect, test } from "vitest";
import { createConnectedClient, type FakeLine } from "../../../../tests/fakes/daemon-line";
import type { WorkspaceLabelHostState } from "./workspace-label-catalogs";
import { WorkspaceLabelsController } from "./workspace-labels-controller";

const bug = { name: "Bug", color: "red" } as const;
const idea = { name: "Idea", color: "sky" } as const;
const list = "workspace.label.list.request";

/** A host that knows one label, and says only that whenever it is asked. */
function createHost() {
  const states: WorkspaceLabelHostState[] = [];
  const controller = new WorkspaceLabelsController((state) => states.push(state));
  const { client, line } = createConnectedClient({}, { ownedSubscriptions: true, workspaceLabels: true });
  const sync = { mode: "snapshot", generation: "g", headSeq: 1, removals: [] };
  line.answer("workspace.label.list.response", { subscriptionId: "s", labels: [bug], sync });
  const connect = () => controller.connect({ serverId: "host", client, supportsWorkspaceLabels: true });
  const told = () =>
    states.splice(0).map(({ status, labels, error }) => [status, labels.map(({ name }) => name), error]);
  return { controller, client, line, connect, told };
}

const push = (line: FakeLine, seq: number, change: object) =>
  line.say({ type: "workspace.label.update", payload: { subscriptionId: "s", generation: "g", seq, ...change } });
const cursors = (line: FakeLine) => line.sent(list).map(({ sync }) => sync);

test("follows a host's labels, and asks for what it has missed", async () => {
  const { controller, client, line, connect, told } = createHost();
  await connect();
  expect(told()).toEqual([["online", ["Bug"], null]]);
  push(line, 2, { kind: "upsert", label: idea });
  push(line, 3, { kind: "upsert", label: { ...bug, name: "Defect" }, previousName: "Bug" });
  // Number 3 has been applied already, so this removal counts as a repeat and `Defect` stays.
  push(line, 3, { kind: "remove", name: "Defect" });
  expect(told().at(-1)).toEqual(["online", ["Defect", "Idea"], null]);

  // The answer to the coming refresh holds only changes: `Idea` was removed at 4, and the head is
  // at 5.
  const changes = { mode: "changes", generation: "g", headSeq: 5, removals: [{ name: "idea", seq: 4 }] };
  line.answer("workspace.label.list.response", { labels: [], sync: changes });
  // After 3 comes 5, so the update is not applied, and the controller asks for everything after 3
  // instead.
  push(line, 5, { kind: "upsert", label: idea });
  // That refresh runs unawaited, so it needs a turn to finish before the next one reads the
  // cursor.
  await new Promise(setImmediate);
  // The same client is connected already, so this only refreshes, now from 5.
  await connect();
  expect(told().at(-1)).toEqual(["online", ["Defect"], null]);
  expect(cursors(line)).toEqual([undefined, { generation: "g", afterSeq: 3 }, { generation: "g", afterSeq: 5 }]);

  controller.disconnect("host");
  await controller.connect({ serverId: "host", client, supportsWorkspaceLabels: false });
  // The second `offline` comes from `connect`, which disconnects first when labels are
  // unsupported. The known labels stay throughout.
  expect(told()).toEqual([
    ["offline", ["Defect"], null],
    ["offline", ["Defect"], null],
    ["unsupported", ["Defect"], null],
  ]);
});

test("a refused change brings the list up to date first, and an offline host is not asked", async () => {
  const { controller, line, connect, told } = createHost();
  const rename = { serverId: "host", name: "Bug", newName: "Idea" };
  await expect(controller.update(rename)).rejects.toThrow("This host is offline.");
  await connect();
  told();
  line.onRequest = ({ type, requestId }) =>
    line.say({ type: "rpc_error", payload: { requestId, requestType: type, error: `no ${type}` } });
  await expect(controller.update(rename)).rejects.toThrow("no workspace.label.update.request");
  // The first list request belongs to the subscription, and the last is the refresh that follows
  // the refusal.
  expect(line.sent().map(({ type }) => type)).toEqual([list, "workspace.label.update.request", list]);
  // The refresh fails too. Its error goes to the host's state, while the caller gets that of the
  // update.
  expect(told()).toEqual([["online", ["Bug"], `no ${list}`]]);
});
