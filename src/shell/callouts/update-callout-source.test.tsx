import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { getSidebarCalloutStore, selectActiveSidebarCallout } from "@/ui/callouts/sidebar-callout-store";
import { FakeApp } from "../../../tests/fakes/app";
import { UpdateCalloutSource } from "./update-callout-source";

const shown = () => selectActiveSidebarCallout(getSidebarCalloutStore().getState());

test("the sidebar is told of an update, of its installation, and of its end", async () => {
  const answers: Record<string, unknown> = {
    get_desktop_settings: { releaseChannel: "beta" },
    check_app_update: { hasUpdate: true, readyToInstall: true, latestVersion: "1.4.0" },
    install_app_update: new Promise(() => {}),
  };
  const invoke = vi.fn<(command: string, args?: object) => Promise<unknown>>(async (command) => answers[command]);
  vi.stubGlobal("desktop", { platform: "linux", invoke });
  const { unmount } = render(
    <FakeApp>
      <UpdateCalloutSource />
    </FakeApp>,
  );
  await vi.waitFor(() => expect(shown()?.title).toBe("Update available"));
  expect(shown()?.paragraphs?.[0]).toBe("v1.4.0 is ready to install.");
  const checks = invoke.mock.calls.filter(([command]) => command === "check_app_update");
  expect(checks.map(([, args]) => args)).toEqual([{ releaseChannel: "beta", intent: "automatic" }]);
  act(() =>
    shown()!
      .actions!.find(({ label }) => label === "Install and restart")!
      .onPress(),
  );
  await vi.waitFor(() => expect(shown()?.title).toBe("Installing update"));
  expect(invoke.mock.lastCall![0]).toBe("install_app_update");
  unmount();
  expect(shown()).toBeNull();
  vi.unstubAllGlobals();
});

test("an update that still comes in is told of once it is there, however slow the answers are", async () => {
  vi.useFakeTimers();
  let isReady = false;
  const invoke = vi.fn<(command: string) => Promise<unknown>>(async (command) => {
    if (command !== "check_app_update") return undefined;
    const update = { hasUpdate: true, readyToInstall: isReady, latestVersion: "1.4.0" };
    await new Promise((resolve) => void setTimeout(resolve, 15_000));
    return update;
  });
  vi.stubGlobal("desktop", { platform: "linux", invoke });
  const { unmount } = render(
    <FakeApp>
      <UpdateCalloutSource />
    </FakeApp>,
  );
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  expect(shown()).toBeNull();
  isReady = true;
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(shown()?.title).toBe("Update available");
  unmount();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
