import { render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { getSidebarCalloutStore, selectActiveSidebarCallout } from "@/ui/callouts/sidebar-callout-store";
import { FakeApp } from "../../../tests/fakes/app";
import { RosettaCalloutSource } from "./rosetta-callout-source";

const getShown = () => selectActiveSidebarCallout(getSidebarCalloutStore().getState());

function start(platform: string) {
  const invoke = vi.fn<() => Promise<object>>(async () => ({
    appVersion: "1.2.3",
    runningUnderARM64Translation: true,
  }));
  vi.stubGlobal("desktop", { platform, invoke });
  const { unmount } = render(
    <FakeApp>
      <RosettaCalloutSource />
    </FakeApp>,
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
