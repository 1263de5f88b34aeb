/*
 * Runs the desktop settings against a fake shell, first the reading of its answers and then the
 * store with two changes at once. Each call of desktopShell puts the fake in place and makes a
 * store on a query client of its own, so no cached settings pass between tests.
 */
import { QueryClient } from "@tanstack/query-core";
import { afterEach, expect, test, vi } from "vitest";
import type { invokeDesktopCommand } from "@/device/desktop-bridge";
import { DEFAULT_DESKTOP_SETTINGS, loadDesktopSettings, type DesktopSettings } from "./desktop-settings";
import { createDesktopSettingsStore } from "./desktop-settings-store";

afterEach(() => vi.unstubAllGlobals());

function desktopShell(invoke: typeof invokeDesktopCommand) {
  vi.stubGlobal("desktop", { platform: "linux", invoke });
  const client = new QueryClient();
  return {
    ...createDesktopSettingsStore(client),
    // Must be the same key as the store's query, or nothing is found.
    shown: () => client.getQueryData<DesktopSettings>(["desktop-settings"]),
  };
}

test.each([
  [[], DEFAULT_DESKTOP_SETTINGS],
  [
    { releaseChannel: "Beta", notifications: null, daemon: { manageBuiltInDaemon: false, keepRunningAfterQuit: 1 } },
    { ...DEFAULT_DESKTOP_SETTINGS, daemon: { manageBuiltInDaemon: false, keepRunningAfterQuit: false } },
  ],
])("reads the shell's answer %j as far as it can", async (answer, settings) => {
  // Called only for its fake shell, since loadDesktopSettings uses no store.
  desktopShell(async () => answer);
  expect(await loadDesktopSettings()).toEqual(settings);
});

test("shows every change under way, and of a failed one only the others stay", async () => {
  let held: Record<string, unknown> = { releaseChannel: "beta" };
  // Merges whole groups, so its answer holds no manageBuiltInDaemon; the parser fills that in with
  // true.
  const invoke = vi.fn<typeof invokeDesktopCommand>(async (_, patch = {}) => {
    if (patch.notifications) throw new Error("read-only");
    return (held = { ...held, ...patch });
  });
  const { update, shown } = desktopShell(invoke);
  // Neither call is awaited, and yet both patches show at once, because update changes the cache
  // before it first waits.
  const failing = update({ notifications: { playSound: false } });
  const working = update({ daemon: { keepRunningAfterQuit: true } });
  expect(shown()).toMatchObject({ notifications: { playSound: false }, daemon: { keepRunningAfterQuit: true } });

  await expect(failing).rejects.toThrow("read-only");
  await working;
  expect(invoke).toHaveBeenLastCalledWith("patch_desktop_settings", { daemon: { keepRunningAfterQuit: true } });
  // "beta" comes from the shell's answer to the second change, and playSound is back at its
  // default because the failed patch fell out.
  expect(shown()).toEqual({
    releaseChannel: "beta",
    notifications: { playSound: true },
    daemon: { manageBuiltInDaemon: true, keepRunningAfterQuit: true },
  });
});
