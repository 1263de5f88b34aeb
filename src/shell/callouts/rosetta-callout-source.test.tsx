import { render } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { getSidebarCalloutStore, selectActiveSidebarCallout } from "@/ui/callouts/sidebar-callout-store";
import { ToastProvider } from "@/ui/overlays/toast";
import { RosettaCalloutSource } from "./rosetta-callout-source";

const none = { top: 0, bottom: 0, left: 0, right: 0 };
const metrics = { insets: none, frame: { x: 0, y: 0, width: 1024, height: 768 } };
const getShown = () => selectActiveSidebarCallout(getSidebarCalloutStore().getState());

function start(platform: string) {
  const invoke = vi.fn<() => Promise<object>>(async () => ({
    appVersion: "1.2.3",
    runningUnderARM64Translation: true,
  }));
  vi.stubGlobal("desktop", { platform, invoke });
  const { unmount } = render(
    <SafeAreaProvider initialMetrics={metrics}>
      <ToastProvider>
        <RosettaCalloutSource />
      </ToastProvider>
    </SafeAreaProvider>,
  );
  return { unmount, invoke };
}

test("the build for another processor is told of, and cannot be waved away", async () => {
  const { unmount } = start("darwin");
  await vi.waitFor(() => expect(getShown()).toMatchObject({ priority: 300, dismissible: false }));
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  getShown()!.actions![0]!.onPress();
  expect(open.mock.lastCall![0]).toContain("Ruvak-1.2.3-arm64.dmg");
  unmount();
  expect(getShown()).toBeNull();
  vi.unstubAllGlobals();
});

test("other systems are not sent to the Mac's build", () => {
  const { unmount, invoke } = start("win32");
  expect(invoke).not.toHaveBeenCalled();
  unmount();
  vi.unstubAllGlobals();
});
