/*
 * Runs the picker and manager models against fake operations and reads the results from their
 * snapshots. The picker's answers are settled by hand, so that the state in between can be seen,
 * while the manager's fakes record each request and answer at once.
 */
import { expect, test } from "vitest";
import { createDeferred } from "@/base/deferred";
import { DaemonRpcError } from "@/client/errors";
import { createWorkspaceLabelManagerModel, type WorkspaceLabelManagerHost } from "./workspace-label-manager-model";
import { createWorkspaceLabelPickerModel } from "./workspace-label-picker-model";

const bug = { name: "Bug", color: "red" } as const;
const idea = { name: "Idea", color: "sky" } as const;
const refusal = new DaemonRpcError({ requestId: "r", error: "Too many labels", requestType: "x", code: "limit" });

test("a label in the picker changes once at a time, others beside it, and a refusal shows", async () => {
  const answers = { Bug: createDeferred(), Idea: createDeferred() };
  const picker = createWorkspaceLabelPickerModel({
    mutate: ({ label }) => answers[label.name as keyof typeof answers].promise,
  });
  picker.sync({ labels: [bug, idea], assigned: ["bug"], online: true });
  const first = picker.toggle(bug, false);
  // Changes under way are held by label key, so another spelling with the opposite wish gets the
  // first promise back, and its `true` is never sent.
  expect(picker.toggle({ ...bug, name: "BUG" }, true)).toBe(first);
  const second = picker.toggle(idea, true);
  expect(picker.snapshot()).toBe(picker.snapshot());
  // The rows still show what the last `sync` told, because `toggle` touches only the error and the
  // pending names.
  expect(picker.snapshot()).toMatchObject({
    rows: [{ assigned: true }, { assigned: false }],
    pendingNames: ["bug", "idea"],
  });
  answers.Bug.resolve();
  answers.Idea.reject(refusal);
  // A refusal resolves to false instead of rejecting, so callers need no catch.
  expect(await Promise.all([first, second])).toEqual([true, false]);
  expect(picker.snapshot()).toMatchObject({ error: "Too many labels", pendingNames: [] });
});

const host = (serverId: string): WorkspaceLabelManagerHost => ({
  serverId,
  label: serverId,
  status: "online",
  labels: [bug, idea],
  error: null,
});

function createManager() {
  const sent: object[] = [];
  const answer = { requestId: "r", label: bug, affectedWorkspaceCount: 2 };
  // One answer serves all three operations, as it carries both a label and a count.
  const operation = (name: string) => async (request: object) => {
    sent.push({ [name]: request });
    return answer;
  };
  const operations = { update: operation("update"), inspectDelete: operation("inspect"), delete: operation("delete") };
  const manager = createWorkspaceLabelManagerModel(operations);
  manager.syncHosts([host("a"), host("b")]);
  return { manager, operations, sent };
}

test("the manager saves only what differs", async () => {
  const { manager, sent } = createManager();
  const save = async (name: string, color: "red" | "pink") => {
    // Each round starts with a fresh draft, since a save that sends nothing leaves the old one in
    // place.
    manager.edit(bug);
    manager.setDraftName(name);
    manager.setDraftColor(color);
    await manager.save();
  };
  // Trimmed, this is the present name in the present colour, so the draft is not dirty and nothing
  // is sent.
  await save(" Bug ", "red");
  // A blank name blocks the save even though the colour differs.
  await save("  ", "pink");
  await save("Defect", "red");
  await save("Bug", "pink");
  expect(sent).toEqual([
    { update: { serverId: "a", name: "Bug", newName: "Defect" } },
    { update: { serverId: "a", name: "Bug", color: "pink" } },
  ]);
});

test("the manager deletes after a yes, and stays with its host meanwhile", async () => {
  const { manager, sent } = createManager();
  manager.edit(bug);
  // The count is asked for before the question is put, so a no still leaves one `inspect` in the
  // record, and the draft stays.
  await manager.delete(async () => false);
  expect(manager.snapshot().draft).not.toBeNull();
  const counts: number[] = [];
  const deleting = manager.delete(async (count) => {
    counts.push(count);
    // Host a leaves the list during the operation, yet the choice stays on it, and the attempt to
    // select b is ignored.
    manager.syncHosts([host("b")]);
    manager.selectHost("b");
    expect(manager.snapshot()).toMatchObject({ serverId: "a", pending: true });
    return true;
  });
  await deleting;
  expect([counts, sent.map((request) => Object.keys(request)[0])]).toEqual([[2], ["inspect", "inspect", "delete"]]);
  expect(manager.snapshot()).toMatchObject({ draft: null, pending: false });
  // With nothing under way, the next sync finds a missing and falls to the first host, b.
  manager.syncHosts([host("b")]);
  expect(manager.snapshot().serverId).toBe("b");
});

test("a refusal leaves what was typed in the manager, and says why", async () => {
  const { manager, operations } = createManager();
  // Replacing the operation after the model is made works because the model looks it up at each
  // call.
  operations.update = () => Promise.reject(refusal);
  manager.edit(bug);
  manager.setDraftName("Defect");
  await manager.save();
  expect(manager.snapshot()).toMatchObject({
    draft: { draftName: "Defect" },
    error: "Too many labels",
    pending: false,
  });
});
