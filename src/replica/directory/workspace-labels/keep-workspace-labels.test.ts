/*
 * Runs the keeping of labels twice over one storage, with the shared store emptied in between to
 * stand for a restart.
 */
import { expect, test } from "vitest";
import { createMemoryStore } from "../../../../tests/fakes/memory-store";
import { keepWorkspaceLabels } from "./keep-workspace-labels";
import { useWorkspaceLabels } from "./use-workspace-labels";

test("the next start has the labels that a host told last, before it answers", async () => {
  const storage = createMemoryStore();
  const { setHost } = useWorkspaceLabels.getState();
  await keepWorkspaceLabels(storage, ["host"]);
  const host = { serverId: "host", status: "online", labels: [{ name: "Bug", color: "red" }], error: null } as const;
  setHost({ ...host, labels: [...host.labels] });
  // Online but with an error: its empty list must not replace the stored "Bug", which the last
  // line expects back.
  setHost({ ...host, labels: [], error: "Busy" });

  useWorkspaceLabels.setState({ hosts: new Map() });
  await keepWorkspaceLabels(storage, ["host"]);
  expect(useWorkspaceLabels.getState().hosts.get("host")).toEqual({ ...host, status: "offline" });
});
