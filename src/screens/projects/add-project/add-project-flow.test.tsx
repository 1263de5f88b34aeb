/*
 * Drives the dialog by keys and clicks, with its hosts, steps, searches and project paths mocked,
 * so that the flow's own state and key handling are what is tested. Each test opens the flow
 * through its store. The result of pressEnter tells whether the flow took the key, and title tells
 * which page is on screen after it.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { addProjectFlowStore } from "@/navigation/add-project-flow-store";
import { AddProjectFlowHost } from "./add-project-flow";

/**
 * Made in vi.hoisted because vi.mock factories run before the module's own constants exist. Two
 * hosts with none preferred start the flow at the host choice, which a single host would skip.
 */
const hosts = vi.hoisted(() => {
  const can = { canAddProject: true, canCloneGithubRepositories: true };
  return ["Desk", "Attic"].map((label) => ({ serverId: label, label, ...can }));
});
// It has to be the same array on each call: the flow sets state while rendering when it sees a new
// one, and would not settle.
vi.mock("./use-add-project-hosts", () => ({ useAddProjectHosts: () => hosts }));
const steps = vi.hoisted(() => ({ clone: vi.fn<(repository: object, parent: string) => void>() }));
vi.mock("./use-add-project-steps", () => ({
  useAddProjectSteps: () => steps,
  lastCloneParentByHost: new Map(),
}));
vi.mock("./use-flow-searches", () => ({
  useFlowSearches: () => ({ directories: [], repositories: [], isLoading: false, notice: null, error: null }),
}));
vi.mock("@/replica/workspace/use-workspaces", () => ({ useRecommendedProjectPaths: () => ["/work/supper"] }));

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
  // Desk is row 0 and so the lit one, although Attic had the focus a moment ago.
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

test("Enter clones beside the other projects, and passes over the place that is taken", () => {
  render(<AddProjectFlowHost />);
  act(() => addProjectFlowStore.getState().open());
  fireEvent.click(button(/^Attic/));
  fireEvent.click(button(/^Clone from GitHub/));
  // The mocked search finds nothing, so the first Enter takes the row made from this text, and the
  // second one the destination.
  fireEvent.change(screen.getByRole("textbox"), { target: { value: "mara/supper" } });
  pressEnter();
  pressEnter();
  expect(steps.clone).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ cloneUrl: "mara/supper" }), "~/dev");
});
