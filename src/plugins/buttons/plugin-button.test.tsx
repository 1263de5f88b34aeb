/*
 * Drives the composer pills and the header's buttons through the button store, with the running of
 * an action replaced by one promise that the test settles itself. The first test follows a menu
 * button from the choice of an item to the end of its action. The second feeds descriptions that
 * can't be used, and checks that the good button beside them still works. Both share the client
 * and the store, so the second takes its buttons out again after each round.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { FakeApp } from "../../../tests/fakes/app";
import { createConnectedClient } from "../../../tests/fakes/daemon-line";
import type { InstalledPlugin } from "../records/installed-plugin";
import type { PluginButton } from "../records/buttons";
import { PluginComposerPills } from "./plugin-composer-pills";
import { pluginButtonStore } from "./plugin-button-store";
import { PluginHeaderButtons } from "./plugin-header-buttons";

const { client } = createConnectedClient();
const running = Promise.withResolvers<void>();
vi.mock("lucide-react-native/icons", () => ({}));
// Mocks are hoisted above the constants, so a factory must not read `client` or `running` itself.
// The functions it gives read them when called, and by then both are set.
vi.mock("@/host-runtime/use-host-runtime", () => ({ useHostRuntimeClient: () => client }));
vi.mock("@/host-runtime/use-hosts", () => ({ useHostProfile: () => null }));
vi.mock("./run-button-action", () => ({ runButtonAction: () => running.promise }));

const createPlugin = () => {
  const lifetime = new AbortController();
  return { id: "todos", serverId: "host", lifetime, queryClient: new QueryClient() } as InstalledPlugin;
};

test("while it is at work a button keeps the keyboard, and opens nothing", async () => {
  const plugin = createPlugin();
  const action = { kind: "action" as const, onSelect() {} };
  const items = [{ kind: "item" as const, id: "all", title: "Sort all", behavior: action }];
  // The order counts: "Delete" stands next, and is where the focus could go if "Sort" lost it.
  pluginButtonStore.addComposerPill(plugin, { title: "Sort", icon: "star", behavior: { kind: "menu", items } });
  pluginButtonStore.addComposerPill(plugin, { title: "Delete", icon: "star", behavior: action });
  render(<PluginComposerPills serverId="host" workspaceId="w" agentId="a" />, { wrapper: FakeApp });

  const button = await screen.findByRole("button", { name: "Sort" });
  button.focus();
  fireEvent.click(button);
  fireEvent.click(await screen.findByText("Sort all"));
  await vi.waitFor(() => expect(screen.queryByText("Sort all")).toBeNull());
  expect(document.activeElement).toBe(button);
  expect(button.getAttribute("aria-disabled")).toBe("true");
  // `aria-disabled` does not stop the click. It is the button's own check on opening that keeps
  // the menu shut.
  fireEvent.click(button);
  expect(screen.queryByText("Sort all")).toBeNull();
  await act(async () => running.resolve());
  fireEvent.click(button);
  expect(await screen.findByText("Sort all")).toBeTruthy();
});

test("a button that its plugin describes wrongly is marked, and the others go on", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {});
  const plugin = createPlugin();
  const good: PluginButton = { title: "Good", icon: "star", behavior: { kind: "action", onSelect() {} } };
  const badItem = { kind: "item", id: "i", title: {}, behavior: good.behavior };
  const wrong: [string, unknown][] = [
    ["Idle", { title: "Idle", icon: "star" }],
    ["Listed", { title: "Listed", icon: "star", behavior: { kind: "menu", items: [badItem] } }],
    ["Undrawn", { ...good, title: "Undrawn", icon: () => expect.unreachable() }],
    ["todos", {}],
    ["todos", null],
  ];
  render(<PluginHeaderButtons serverId="host" workspaceId="w" hasRoom />, { wrapper: FakeApp });
  // There is room for one button. The others stand in a menu.
  for (const [name, description] of wrong) {
    // The wrong button comes first and takes the header's one place. The good one and a second
    // wrong one go into the menu, so a single round covers both places.
    const [first, ...others] = [description as PluginButton, good, description as PluginButton].map((button) =>
      pluginButtonStore.addHeaderButton(plugin, button),
    );
    const button = await screen.findByRole("button", { name });
    expect([name, button.getAttribute("aria-disabled")]).toEqual([name, "true"]);
    fireEvent.click(screen.getByRole("button", { name: "More actions" }));
    expect(await screen.findByRole("menuitem", { name: "Good" })).toBeTruthy();
    expect(screen.getByText(/^Plugin failed/)).toBeTruthy();
    // A valid description given to the same handle must bring the failed button back, without
    // registering it anew.
    act(() => first!.update(good));
    expect(await screen.findByRole("button", { name: "Good" })).toBeTruthy();
    act(() => [first!, ...others].forEach(({ remove }) => remove()));
  }
  vi.restoreAllMocks();
});
