import { act, fireEvent, render, screen } from "@testing-library/react";
import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { FakeApp } from "../../../tests/fakes/app";
import { createConnectedClient } from "../../../tests/fakes/daemon-line";
import type { InstalledPlugin } from "../records/installed-plugin";
import { PluginComposerPills } from "./plugin-composer-pills";
import { pluginButtonStore } from "./plugin-button-store";

const { client } = createConnectedClient();
const running = Promise.withResolvers<void>();
vi.mock("lucide-react-native/icons", () => ({}));
vi.mock("@/host-runtime/use-host-runtime", () => ({ useHostRuntimeClient: () => client }));
vi.mock("@/host-runtime/use-hosts", () => ({ useHostProfile: () => null }));
vi.mock("./run-button-action", () => ({ runButtonAction: () => running.promise }));

test("while it is at work a button keeps the keyboard, and opens nothing", async () => {
  const lifetime = new AbortController();
  const plugin = { id: "todos", serverId: "host", lifetime, queryClient: new QueryClient() } as InstalledPlugin;
  const action = { kind: "action" as const, onSelect() {} };
  const items = [{ kind: "item" as const, id: "all", title: "Sort all", behavior: action }];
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
  fireEvent.click(button);
  expect(screen.queryByText("Sort all")).toBeNull();
  await act(async () => running.resolve());
  fireEvent.click(button);
  expect(await screen.findByText("Sort all")).toBeTruthy();
});
