import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { getSidebarCalloutStore, selectActiveSidebarCallout } from "@/ui/callouts/sidebar-callout-store";
import { FakeApp } from "../../../tests/fakes/app";
import { UpdateCalloutSource } from "./update-callout-source";

const shown = () => selectActiveSidebarCallout(getSidebarCalloutStore().getState());

test("the sidebar is told of an update, of its installation, and of its end", async () => {
  const answers: Record<string, unknown> = {
    check_app_update: { hasUpdate: true, readyToInstall: true, latestVersion: "1.4.0" },
    install_app_update: new Promise(() => {}),
  };
  const invoke = vi.fn<(command: string) => Promise<unknown>>(async (command) => answers[command]);
  vi.stubGlobal("desktop", { platform: "linux", invoke });
  const { unmount } = render(
    <FakeApp>
      <UpdateCalloutSource />
    </FakeApp>,
  );
  await vi.waitFor(() => expect(shown()?.title).toBe("Update available"));
  expect(shown()?.paragraphs?.[0]).toBe("v1.4.0 is ready to install.");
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
