/*
 * Runs the manager on the real label store with a mocked list of hosts, and walks through search,
 * edit and back.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { useWorkspaceLabels } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { FakeApp } from "../../../tests/fakes/app";
import { WorkspaceLabelManagerModal } from "./workspace-label-manager-modal";

/**
 * `vi.mock` is hoisted above the imports, so the list it uses has to be hoisted too. One constant
 * array also keeps its identity across renders, so the modal does not sync its hosts anew each
 * time.
 */
const hosts = vi.hoisted(() => [{ serverId: "a", label: "Home" }]);
vi.mock("@/host-runtime/use-hosts", () => ({ useHosts: () => hosts }));

/**
 * Looked up on each call, since the search field is absent from the header during an edit.
 */
const field = () => screen.getByTestId<HTMLInputElement>("workspace-label-manager-search");

test("after a look at one label the search is as it was, and so is the list", async () => {
  const labels = (["Bug", "Idea"] as const).map((name) => ({ name, color: "red" as const }));
  useWorkspaceLabels.getState().setHost({ serverId: "a", status: "online", error: null, labels });
  render(<WorkspaceLabelManagerModal visible onClose={() => {}} />, { wrapper: FakeApp });
  await screen.findByText("Idea");
  fireEvent.change(field(), { target: { value: "bug" } });
  fireEvent.click(screen.getByTestId("workspace-label-manager-edit-Bug"));
  fireEvent.click(screen.getByTestId("sheet-header-back"));
  expect([field().value, screen.queryByText("Bug") !== null, screen.queryByText("Idea")]).toEqual(["bug", true, null]);
});
