/*
 * Tests the section through its button, against a stubbed desktop bridge and mocked toasts. Each
 * test queues the answers of the dialog and the bridge, clicks, and then waits for the calls that
 * follow.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { keyValueStore } from "@/device/key-value-store";
import type { ToastApi } from "@/ui/overlays/toast-host";
import { createBrowserStore } from "@/workspace/browser/browser-store";
import { FakeApp } from "../../../../tests/fakes/app";
import { BrowserDataSection } from "./browser-data-section";

const ask = vi.fn<() => Promise<boolean>>();
const clearProfile = vi.fn<(ids: string[]) => Promise<void>>();
const toast = {
  show: vi.fn<ToastApi["show"]>(),
  error: vi.fn<ToastApi["error"]>(),
  copied: vi.fn<ToastApi["copied"]>(),
};

beforeEach(() => {
  // Also drops answers queued by the test before, so none leaks into the next.
  vi.resetAllMocks();
  vi.stubGlobal("desktop", { dialog: { ask }, browser: { clearProfile } });
  render(
    <FakeApp toast={toast}>
      <BrowserDataSection />
    </FakeApp>,
  );
});
afterEach(() => vi.unstubAllGlobals());
/**
 * getByRole throws unless exactly one button matches, so the section must keep a single one.
 */
const clear = () => fireEvent.click(screen.getByRole("button"));

test("right after a start it clears the browsers of before, once for a double click", async () => {
  // A separate store on the same storage plays the part of an earlier run; its write has to land
  // before the click.
  const earlier = createBrowserStore(keyValueStore);
  const id = earlier.getState().createBrowser();
  await vi.waitFor(async () => expect(await keyValueStore.getItem("workspace-browser-store")).toContain(id));
  ask.mockResolvedValue(true);
  clear();
  clear();
  await vi.waitFor(() => expect(toast.show).toHaveBeenCalledExactlyOnceWith("Site data cleared", expect.anything()));
  expect(ask).toHaveBeenCalledOnce();
  expect(clearProfile).toHaveBeenCalledExactlyOnceWith([id]);
});

test("a refusal is silent, and a failure is not", async () => {
  ask.mockResolvedValueOnce(false);
  clear();
  // The label returns to "Clear" once the refused attempt has ended.
  await screen.findByRole("button", { name: "Clear" });
  expect(clearProfile).not.toHaveBeenCalled();
  expect([toast.show, toast.error].flatMap(({ mock }) => mock.calls)).toEqual([]);
  ask.mockResolvedValueOnce(true);
  clearProfile.mockRejectedValueOnce(new Error("busy"));
  // The button can be pressed again a moment after it looks like it.
  await vi.waitFor(() => {
    // Clicks are repeated until the second question is asked, the first being the refused one.
    clear();
    expect(ask).toHaveBeenCalledTimes(2);
  });
  await vi.waitFor(() => expect(toast.error).toHaveBeenCalledWith("Couldn't clear site data"));
});
