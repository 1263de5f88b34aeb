/*
 * Runs the real provider over a made-up host store. The first test moves a host on and off line by
 * hand while fake timers run; the second puts a made-up desktop bridge beneath the settings and
 * records what is asked of it.
 */
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { APP_SETTINGS_KEY } from "@/ui/settings/app-settings-store";
import { HostRuntimeBootstrapProvider, useHostRuntimeBootstrapState } from "./bootstrap-provider";

/**
 * Hoisted, because vi.mock is lifted above the imports and its factory needs this object by the
 * time they load.
 */
const host = vi.hoisted(() => ({ online: null as string | null, changed: () => {} }));
vi.mock("@/host-runtime/store/get-host-runtime-store", () => {
  const store = {
    boot: async () => {},
    setAppVisible() {},
    subscribeHostList: () => () => {},
    subscribeAll(listener: () => void) {
      host.changed = listener;
      return () => {};
    },
    getEarliestOnlineHostServerId: () => host.online,
  };
  return { getHostRuntimeStore: () => store };
});

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
/**
 * The value changes before the listener is called, since React reads the snapshot again inside
 * that call.
 */
function turn(online: string | null): void {
  host.online = online;
  act(() => host.changed());
}

// The first wait stops at 4999 when a host appears. Once it is gone the count begins at zero:
// after another 4999 the app still waits, and one more millisecond ends it. A count that was
// merely paused would have run out far sooner.
test("the app gives up on its hosts after five whole seconds without one, and for good", async () => {
  vi.useFakeTimers();
  const { result } = renderHook(useHostRuntimeBootstrapState, { wrapper: HostRuntimeBootstrapProvider });
  expect(result.current).toMatchObject({ storeReady: true, startupBlocker: { kind: "none" } });
  await pass(4999);
  turn("a");
  await pass(5000);
  turn(null);
  await pass(4999);
  expect(result.current.hasGivenUpWaitingForHost).toBe(false);
  await pass(1);
  expect(result.current.hasGivenUpWaitingForHost).toBe(true);
  turn("a");
  expect(result.current.hasGivenUpWaitingForHost).toBe(true);
  vi.useRealTimers();
});

test("the built-in daemon stays off for those who switched it off in an earlier version", async () => {
  localStorage.setItem(APP_SETTINGS_KEY, JSON.stringify({ manageBuiltInDaemon: false }));
  let daemon = { manageBuiltInDaemon: true };
  // Keeps what the migration hands over, so that reading the settings afterwards gives the
  // migrated choice.
  const invoke = vi.fn<(command: string, args?: typeof daemon) => Promise<object>>(async (command, args) => {
    if (command === "migrate_legacy_desktop_settings") daemon = args!;
    return { daemon };
  });
  vi.stubGlobal("desktop", { platform: "darwin", invoke });
  const { result } = renderHook(useHostRuntimeBootstrapState, { wrapper: HostRuntimeBootstrapProvider });
  await vi.waitFor(() => expect(invoke).toHaveBeenCalledWith("get_desktop_settings", undefined));
  await vi.waitFor(() => expect(result.current.startupBlocker.kind).toBe("none"));
  // The exact list shows two things: the old choice is carried over before the settings are read,
  // and no further command, such as one to start the daemon, follows.
  expect(invoke.mock.calls.map(([command]) => command)).toEqual([
    "migrate_legacy_desktop_settings",
    "get_desktop_settings",
  ]);
  vi.unstubAllGlobals();
});
