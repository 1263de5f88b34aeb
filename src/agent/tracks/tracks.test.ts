/*
 * Runs the archiving of finished subagents against a plain map and two recording arrays, then
 * checks how rows are worded and judged. The map is what the controller can look up while it
 * works, the rows are what it was given beforehand, and the test lets the two drift apart.
 * Statuses are gathered by subscription, so that the whole course of a run can be compared.
 */
import { expect, test } from "vitest";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createArchiveFinishedSubagents } from "./archive-finished";
import { buildSubagentRowPresentationData, isFinishedSubagent, toManagedRow, toProviderRow } from "./subagent-row";

const agent = (id: string, status: "idle" | "running") =>
  normalizeAgentSnapshot(
    createAgentSnapshot({ id, status, labels: { "ruvak.parent-agent-id": "parent" }, title: "New agent" }),
    "h",
  );

test("finished subagents go one after the other, and one that works again stays", async () => {
  const agents = new Map(["a", "b", "c"].map((id) => [id, agent(id, "idle")]));
  const archived: string[] = [];
  const dismissed: string[][] = [];
  const controller = createArchiveFinishedSubagents({
    parentAgentId: "parent",
    getManagedSubagent: (id) => agents.get(id),
    async archiveManagedSubagent(id) {
      // The rows below are built before this happens and still call b idle, so b is spared only if
      // it is looked up again at its turn.
      agents.set("b", agent("b", "running"));
      if (id === "c") throw new Error("refused");
      archived.push(id);
    },
    dismissProviderSubagents: (ids) => dismissed.push(ids),
  });
  const provided = toProviderRow({
    id: "p",
    parentAgentId: "parent",
    provider: "x",
    title: "Search",
    description: "Find the fault",
    status: "completed",
    createdAt: "2026-01-01T00:00:00Z",
    updatedAt: "2026-01-01T00:00:00Z",
    toolCallId: null,
  });
  const rows = [...[...agents.values()].map(toManagedRow), provided];
  controller.setRows(rows);
  const steps: unknown[] = [];
  controller.status.subscribe((status) => steps.push("completedCount" in status ? status.completedCount : status));
  // The second call comes while the first run is under way, and must not archive or dismiss
  // anything twice.
  await Promise.all([controller.archiveFinished(), controller.archiveFinished()]);
  expect([archived, dismissed]).toEqual([["a"], [["p"]]]);
  // All four rows count as completed: a archived, b passed over, c refused, p dismissed. Only c is
  // in the failure at the end.
  expect(steps).toEqual([1, 2, 3, 4, { kind: "failed", failedCount: 1, totalCount: 1 }]);
  controller.setRows([]);
  expect(controller.status.getState()).toEqual({ kind: "idle" });

  expect(buildSubagentRowPresentationData(provided)).toMatchObject({ label: "Find the fault", subtitle: "Search" });
  // The title "New agent" counts as none yet, hence the empty label.
  expect(buildSubagentRowPresentationData(rows[0]!)).toMatchObject({ label: "", titleState: "loading" });
  const waiting = { ...agent("d", "running"), pendingPermissions: [{} as never] };
  expect(buildSubagentRowPresentationData(toManagedRow(waiting)).statusBucket).toBe("needs_input");
  // Its new status has not come yet.
  const begun = toManagedRow({ ...agent("e", "idle"), turn: agent("e", "running").turn });
  expect([begun.status, isFinishedSubagent(begun)]).toEqual(["idle", false]);
});
