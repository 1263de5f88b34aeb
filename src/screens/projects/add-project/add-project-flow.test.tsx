import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { addProjectFlowStore } from "@/navigation/add-project-flow-store";
import { AddProjectFlowHost } from "./add-project-flow";

const hosts = vi.hoisted(() => ["Desk", "Attic"].map((label) => ({ serverId: label, label, canAddProject: true })));
vi.mock("./use-add-project-hosts", () => ({ useAddProjectHosts: () => hosts }));
vi.mock("./use-add-project-steps", () => ({ useAddProjectSteps: () => ({}) }));
vi.mock("./use-flow-searches", () => ({
  useFlowSearches: () => ({ directories: [], repositories: [], isLoading: false, notice: null, error: null }),
}));
vi.mock("@/replica/workspace/use-workspaces", () => ({ useRecommendedProjectPaths: () => [] }));

/** False where the flow has used the key, so that no button gets it. */
const pressEnter = () => fireEvent.keyDown(document.activeElement!, { key: "Enter" });
const button = (name: string | RegExp) => screen.getByRole("button", { name });
const title = () => screen.getByRole("heading").textContent;

test("Enter presses the button that has the focus, and chooses the lit row otherwise", () => {
  render(<AddProjectFlowHost />);
  act(() => addProjectFlowStore.getState().open());

  button(/^Attic/).focus();
  expect([pressEnter(), title()]).toEqual([true, "Choose host"]);
  screen.getByRole("textbox").focus();
  expect([pressEnter(), title()]).toEqual([false, "Add project"]);
  expect(screen.getByText("Desk")).toBeTruthy();

  fireEvent.click(button(/^Search for directory/));
  button("Back").focus();
  expect([pressEnter(), title()]).toEqual([true, "Search for directory"]);
  fireEvent.click(button("Back"));
  // There is nothing to type here, and the next Enter must not go back once more.
  expect([pressEnter(), title()]).toEqual([false, "Search for directory"]);
  // The field goes with its page, and the focus stays in the dialog.
  fireEvent.keyDown(screen.getByRole("textbox"), { key: "Escape" });
  expect([document.activeElement, title()]).toEqual([screen.getByRole("dialog"), "Add project"]);
});
