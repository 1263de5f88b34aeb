/*
 * Drives the mounted command center through the shared store and key events, with a text area
 * beside it for the keyboard to come back to. Agents, projects, hosts and files are replaced by
 * empty ones, so the results come from the actions registered before each test. Focus is read from
 * the document, and waited for where it returns only after closing.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { Profiler, type ReactNode } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { sessionStore } from "@/session/session-store";
import { useCommandCenterRegistry } from "@/ui/commands/command-center-provider";
import type { CommandCenterContribution, CommandCenterRegistry } from "@/ui/commands/command-center-registry";
import { clearCommandCenterFocusRestoreElement } from "@/ui/keyboard/command-center-focus-restore";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { FakeApp } from "../../tests/fakes/app";
import { CommandCenter } from "./command-center";

/**
 * Vitest moves the vi.mock calls above the imports, so a mock that they refer to has to be hoisted
 * with them.
 */
const { useAggregatedAgents } = vi.hoisted(() => ({
  useAggregatedAgents: vi.fn<() => object>(() => ({ agents: [] })),
}));
vi.mock("@/host-runtime/across-hosts/use-aggregated-agents", () => ({ useAggregatedAgents }));
vi.mock("@/host-runtime/across-hosts/use-projects", () => ({ useProjects: () => ({ projects: [] }) }));
vi.mock("@/host-runtime/use-hosts", () => ({ useHosts: () => [] }));
vi.mock("./use-workspace-file-search", () => ({
  useWorkspaceFileSearch: () => ({ files: [], loading: false, error: null }),
}));

const owner = { sourceId: "test" };
const run = vi.fn<(id: string) => void>();
/**
 * The id is also the title and the argument of run, so a recorded call names the row seen on
 * screen.
 */
const action = (id: string): CommandCenterContribution => ({
  id,
  group: "actions",
  groupRank: 0,
  rank: 0,
  keywords: [],
  visibility: "always",
  presentation: { kind: "action", title: id },
  run: () => run(id),
});

const open = () => act(() => keyboardShortcutsStore.getState().setCommandCenterOpen(true));
/**
 * The key goes to whatever has the focus, as a real one would, and bubbles up from there.
 */
const press = (key: string) => fireEvent.keyDown(document.activeElement!, { key });

const onRegistry = vi.fn<(registry: CommandCenterRegistry) => void>();
/**
 * React's Profiler calls it when something inside the command center renders, but not for renders
 * elsewhere in the app.
 */
const onRender = vi.fn<() => void>();

/**
 * The registry comes from a hook, so a component inside the app has to pass it out to the tests.
 */
function Registry({ children }: { children: ReactNode }) {
  onRegistry(useCommandCenterRegistry());
  return children;
}

beforeEach(() => {
  render(
    <FakeApp>
      <Registry>
        <textarea aria-label="Message" />
        <Profiler id="command center" onRender={onRender}>
          <CommandCenter />
        </Profiler>
      </Registry>
    </FakeApp>,
  );
  onRegistry.mock.lastCall![0].replace({ owner, contributions: ["Alpha", "Beta", "Gamma"].map(action) });
});

test("closed, it draws nothing and asks for nothing, whatever happens", () => {
  const [registry] = onRegistry.mock.lastCall!;
  onRender.mockClear();
  // Of the 1000 events ten also replace the contributions: 0, 100 and so on up to 900. Each has
  // its own act, so React cannot batch them into one render.
  for (let event = 0; event < 1000; event += 1)
    act(() => {
      // The copy holds the same sessions, but as a new object it counts as a change to those who
      // compare by identity.
      sessionStore.setState(({ sessions }) => ({ sessions: new Map(sessions) }));
      if (event % 100 === 0) registry.replace({ owner, contributions: [action(`${event}`)] });
    });
  expect(onRender).not.toHaveBeenCalled();
  expect(useAggregatedAgents).not.toHaveBeenCalled();
});

test("a few letters and Enter run an action once, and the keyboard goes back to where it was", async () => {
  const message = screen.getByRole("textbox", { name: "Message" });
  message.focus();
  open();
  // The results load lazily, so the first opening has to wait for them.
  await screen.findByText("Gamma");
  // From the first result, ArrowUp goes round to the last.
  press("ArrowUp");
  press("Enter");
  expect(run.mock.calls).toEqual([["Gamma"]]);
  expect(screen.queryByTestId("command-center-panel")).toBeNull();
  await vi.waitFor(() => expect(document.activeElement).toBe(message));

  open();
  const field = screen.getByTestId("command-center-input");
  expect(field).toHaveProperty("value", "");
  // Makes Beta active, so that typing has a choice to undo. All three titles contain an "a", and
  // still Enter must run Alpha.
  press("ArrowDown");
  fireEvent.change(field, { target: { value: "a" } });
  press("Enter");
  expect(run.mock.lastCall).toEqual(["Alpha"]);
});

test("where the button that had the keyboard is gone by then, the nearest one has it", async () => {
  const row = document.body.appendChild(document.createElement("li"));
  row.innerHTML = "<button>Workspace</button><button>Its menu</button>";
  const menu = screen.getByRole("button", { name: "Its menu" });
  menu.focus();
  open();
  // Removed only after opening, when it is already remembered as the place to go back to.
  menu.remove();
  press("Escape");
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe("Workspace"));
  // Added to the body by hand, the row is not part of the rendered app and would stay behind for
  // later tests.
  row.remove();
});

test("where an action leads to another screen, the keyboard goes on there", async () => {
  const main = document.body.appendChild(document.createElement("main"));
  screen.getByRole("textbox", { name: "Message" }).focus();
  open();
  await screen.findByText("Gamma");
  // Forgets the place to go back to, as the built-in results do before they navigate. With no such
  // place left, the focus is expected on the main element.
  run.mockImplementationOnce(clearCommandCenterFocusRestoreElement);
  press("Enter");
  await vi.waitFor(() => expect(document.activeElement).toBe(main));
  main.remove();
});

test("whoever leaves the search for files goes on typing", () => {
  act(() => keyboardShortcutsStore.getState().setCommandCenterOpen(true, "files"));
  const scope = screen.getByTestId("command-center-files-scope");
  // A simulated click moves no focus, so the chip gets it first. The focus would vanish with the
  // chip if the field did not take it over.
  scope.focus();
  fireEvent.click(scope);
  expect(screen.queryByTestId("command-center-files-scope")).toBeNull();
  expect(document.activeElement).toBe(screen.getByTestId("command-center-input"));
});
