/*
 * Tests the chooser from the hook that asks to the modal that answers, with the router, the saved
 * hosts and the host runtime replaced. `chooserFor` sets the saved hosts and returns the asking
 * function, whose result tells whether a host was there to choose. The second test drives the
 * modal through key events and the search field only.
 */
import { act, fireEvent, render, renderHook, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import "@/ui/register-themes";
import "@/i18n/i18n";
import { HostChooserModal } from "./host-chooser-modal";
import { useHostChooser } from "./use-host-chooser";

/**
 * Vitest moves `vi.mock` calls above the imports, so what their factories use has to be hoisted
 * too. `saved` is an object so that a test can swap the hosts behind a mock that already exists.
 */
const { push, saved } = vi.hoisted(() => ({
  push: vi.fn<(route: string) => void>(),
  saved: { hosts: [] as object[] },
}));
vi.mock("expo-router", () => ({ router: { push } }));
vi.mock("@/host-runtime/use-hosts", () => ({ useHosts: () => saved.hosts }));
vi.mock("@/host-runtime/use-host-runtime", () => ({ useHostRuntimeConnectionStatus: () => "online" }));
// Makes "here" the local machine, which is why Laptop is expected first although it is saved
// second.
vi.mock("@/host-runtime/desktop-daemon/use-local-daemon-server-id", () => ({ useLocalDaemonServerId: () => "here" }));

const studio = { serverId: "s-1", label: "Studio" };
const laptop = { serverId: "here", label: "Laptop" };
const onChooseHost = vi.fn<(serverId: string) => void>();

/**
 * The hosts are set before the hook renders, as the mock reads them during the render.
 */
function chooserFor(...hosts: object[]) {
  saved.hosts = hosts;
  return renderHook(useHostChooser).result.current;
}

// The way out that screen readers hear has no text.
const rows = () =>
  screen
    .queryAllByRole("button")
    .map(({ textContent }) => textContent)
    .filter(Boolean);
/**
 * Returns false if a handler prevented the default action, true if the key was left alone.
 */
const press = (key: string) => fireEvent.keyDown(window, { key });
const type = (value: string) => fireEvent.change(screen.getByRole("textbox"), { target: { value } });

beforeEach(() => void vi.clearAllMocks());

test("asks only where there is a choice", () => {
  // Three cases that need no dialog: no saved host leads to the route for adding one, a filter
  // that rejects all calls `onNoHosts`, and a single host is chosen right away.
  expect(chooserFor()({ onChooseHost })).toBe(false);
  expect(push).toHaveBeenCalledWith(expect.stringContaining("addHost="));
  const onNoHosts = vi.fn<() => void>();
  expect(chooserFor(studio)({ onChooseHost, onNoHosts, filter: () => false })).toBe(false);
  expect(onNoHosts).toHaveBeenCalledOnce();
  expect(chooserFor(studio)({ onChooseHost })).toBe(true);
  expect(onChooseHost).toHaveBeenCalledWith("s-1");
});

test("lists the hosts, this machine's first, and is worked by the keyboard alone", () => {
  const chooseHost = chooserFor(studio, laptop);
  render(<HostChooserModal />);
  const ask = () => act(() => void chooseHost({ title: "Import from", onChooseHost }));
  ask();
  expect(screen.getByRole("dialog", { name: "Import from" })).toBeTruthy();
  // The text of a row is its label followed directly by its id: "Laptop" and "here".
  expect(rows()).toEqual(["Laptophere", "Studios-1"]);
  type(" S-");
  expect(rows()).toEqual(["Studios-1"]);
  type("nobody");
  expect(screen.getByText("No matching hosts")).toBeTruthy();
  expect(press("Enter")).toBe(true);
  type("");
  // Up from the first row goes round to the last, Studio, so Enter answers "s-1".
  press("ArrowUp");
  // The answer may lead to another question, which starts afresh.
  onChooseHost.mockImplementationOnce(ask);
  press("Enter");
  expect(onChooseHost.mock.calls).toEqual([["s-1"]]);
  expect(rows()).toHaveLength(2);
  press("Escape");
  expect(screen.queryByRole("dialog")).toBeNull();
  // Still the one call from before: Escape closes the second question without an answer.
  expect(onChooseHost).toHaveBeenCalledOnce();
});
