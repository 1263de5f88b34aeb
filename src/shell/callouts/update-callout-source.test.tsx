import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { getSidebarCalloutStore, selectActiveSidebarCallout } from "@/ui/callouts/sidebar-callout-store";
import { ToastProvider } from "@/ui/overlays/toast";
import { UpdateCalloutSource } from "./update-callout-source";

const none = { top: 0, bottom: 0, left: 0, right: 0 };
const metrics = { insets: none, frame: { x: 0, y: 0, width: 1024, height: 768 } };
const shown = () => selectActiveSidebarCallout(getSidebarCalloutStore().getState());

test("the sidebar is told of an update, of its installation, and of its end", async () => {
  const answers: Record<string, unknown> = {
    check_app_update: { hasUpdate: true, readyToInstall: true, latestVersion: "1.4.0" },
    install_app_update: new Promise(() => {}),
  };
  const invoke = vi.fn<(command: string) => Promise<unknown>>(async (command) => answers[command]);
  vi.stubGlobal("desktop", { platform: "linux", invoke });
  const { unmount } = render(
    <QueryClientProvider client={new QueryClient()}>
      <SafeAreaProvider initialMetrics={metrics}>
        <ToastProvider>
          <UpdateCalloutSource />
        </ToastProvider>
      </SafeAreaProvider>
    </QueryClientProvider>,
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
