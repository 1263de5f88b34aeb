/*
 * Draws components that use useSettings with the real stores and the shared query client behind
 * them. One test counts how often a selecting reader is drawn, and the other sends one change to
 * both stores while the fake shell refuses its part.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { act, render, screen, waitFor } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { queryClient } from "@/base/query-client";
import type { invokeDesktopCommand } from "@/device/desktop-bridge";
import type { ToastApi } from "@/ui/overlays/toast-host";
import { FakeApp } from "../../../tests/fakes/app";
import { appSettingsStore } from "./app-settings";
import { useSettings } from "./use-settings";

// The query client and the local storage are shared by the tests, so settings left in them would
// reach the next one.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  queryClient.clear();
  localStorage.clear();
});

test("a reader of one setting is drawn anew only when that one changes", async () => {
  const drawn = vi.fn<(size: number) => void>();
  function CodeSize() {
    const size = useSettings(({ codeFontSize }) => codeFontSize);
    drawn(size);
    return <>{size}</>;
  }
  // Stores settings before the first drawing, so the reader doesn't begin without any.
  await appSettingsStore.save({});
  render(<CodeSize />, {
    wrapper: ({ children }) => <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>,
  });
  // Forgets the first drawings, so that only those caused by the two saves are counted.
  drawn.mockClear();
  await act(() => appSettingsStore.save({ vimKeybindings: true }));
  await act(() => appSettingsStore.save({ codeFontSize: 14 }));
  await screen.findByText("14");
  // The change to vimKeybindings has drawn nothing, and the one to codeFontSize has drawn once.
  expect(drawn.mock.calls).toEqual([[14]]);
});

test("changes go to the store that keeps them, and the person hears when the desktop shell refuses one", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const toast = {
    show: vi.fn<ToastApi["show"]>(),
    copied: vi.fn<ToastApi["copied"]>(),
    error: vi.fn<ToastApi["error"]>(),
  };
  const invoke = vi.fn<typeof invokeDesktopCommand>(async (command) => {
    // Only patches fail; loading gets an empty record, which reads as the defaults.
    if (command === "patch_desktop_settings") throw new Error("read-only");
    return {};
  });
  vi.stubGlobal("desktop", { platform: "linux", invoke });
  let settings: ReturnType<typeof useSettings>;
  function Reader() {
    settings = useSettings();
    return null;
  }
  render(
    <FakeApp queryClient={queryClient} toast={toast}>
      <Reader />
    </FakeApp>,
  );
  await waitFor(() => expect(settings.isLoading).toBe(false));
  // The call rejects because of the shell's part, but the theme has gone to the other store all
  // the same.
  await act(() =>
    expect(settings.updateSettings({ theme: "dark", manageBuiltInDaemon: false })).rejects.toThrow("read-only"),
  );
  // The flat field has been put into its group, and the theme isn't sent along.
  expect(invoke).toHaveBeenLastCalledWith("patch_desktop_settings", { daemon: { manageBuiltInDaemon: false } });
  // The refused value falls out of the shown settings, so the default true is back.
  await waitFor(() => expect(settings.settings).toMatchObject({ theme: "dark", manageBuiltInDaemon: true }));
  expect(toast.error).toHaveBeenCalledExactlyOnceWith("Couldn't save desktop settings");
  expect(log).toHaveBeenCalledWith("[DesktopSettings] Failed to save settings", expect.any(Error));
});
