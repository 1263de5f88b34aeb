/*
 * Checks where a plugin's panel may stand, first through the port that layouts ask, then through
 * the choice of a place to open it.
 */
import { expect, test } from "vitest";
import { installedPluginPanels, panelTargetSupportsHostForWorkspaceKey } from "./panel-hosts.ts";
import { resolvePluginPanelOpenLocation, type PluginPanelLocation } from "./plugin-panel-locations.ts";

test("a plugin's panel stands where it says, and anywhere while its plugin is away", () => {
  const target = { kind: "plugin", pluginId: "p", panelId: "log", context: "workspace" } as const;
  const isInExplorer = () => panelTargetSupportsHostForWorkspaceKey("a:b:w", target, "explorer");
  expect(isInExplorer()).toBe(true);
  const disconnect = installedPluginPanels.connect({
    getServerIds: () => ["a", "a:b"],
    findPanel: (serverId) => ({ id: "log", locations: [serverId === "a:b" ? "workspace" : "explorer"] }),
  });
  // Both "a" and "a:b" could begin the key "a:b:w". The panel on "a" allows the explorer, so false
  // shows that the key was read as belonging to "a:b".
  expect(isInExplorer()).toBe(false);
  expect(panelTargetSupportsHostForWorkspaceKey("a:w", target, "explorer")).toBe(true);
  // The port is shared by the module, so a connection left open would outlast this test.
  disconnect();
});

const panel = (...locations: PluginPanelLocation[]) => ({ id: "log", locations });

test("a plugin's panel opens where it was asked for, or where it can", () => {
  expect(resolvePluginPanelOpenLocation({ id: "log" })).toBe("workspace");
  expect(resolvePluginPanelOpenLocation(panel("explorer"))).toBe("explorer");
  expect(resolvePluginPanelOpenLocation(panel("explorer", "workspace"))).toBe("workspace");
  expect(() => resolvePluginPanelOpenLocation({ id: "log" }, "explorer")).toThrow(
    "Workspace panel log does not support explorer location",
  );
  // An empty list differs from one left out: the default of "workspace" does not apply, and there
  // is no first location to fall back on.
  expect(() => resolvePluginPanelOpenLocation(panel())).toThrow("does not support any location");
});
