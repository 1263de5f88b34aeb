import { fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { keyValueStore } from "@/device/key-value-store";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { ToastProvider } from "@/ui/overlays/toast";
import { createBrowserStore } from "@/workspace/browser/browser-store";
import { BrowserDataSection } from "./browser-data-section";

const metrics = { frame: { x: 0, y: 0, width: 1280, height: 800 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };
const ask = vi.fn<() => Promise<boolean>>();
const clearProfile = vi.fn<(ids: string[]) => Promise<void>>();

beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal("desktop", { dialog: { ask }, browser: { clearProfile } });
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <ToastProvider>
        <BrowserDataSection />
      </ToastProvider>
    </SafeAreaProvider>,
  );
});
afterEach(() => vi.unstubAllGlobals());
const clear = () => fireEvent.click(screen.getByRole("button"));

test("right after a start it clears the browsers of before, once for a double click", async () => {
  const earlier = createBrowserStore(keyValueStore);
  const id = earlier.getState().createBrowser();
  await vi.waitFor(async () => expect(await keyValueStore.getItem("workspace-browser-store")).toContain(id));
  ask.mockResolvedValue(true);
  clear();
  clear();
  await screen.findByText("Site data cleared");
  expect(ask).toHaveBeenCalledOnce();
  expect(clearProfile).toHaveBeenCalledExactlyOnceWith([id]);
});

test("a refusal is silent, and a failure is not", async () => {
  ask.mockResolvedValueOnce(false);
  clear();
  await screen.findByRole("button", { name: "Clear" });
  expect(clearProfile).not.toHaveBeenCalled();
  expect(screen.queryByTestId("app-toast-message")).toBeNull();
  ask.mockResolvedValueOnce(true);
  clearProfile.mockRejectedValueOnce(new Error("busy"));
  clear();
  await screen.findByText("Couldn't clear site data");
});
