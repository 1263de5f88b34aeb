import { fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { keyValueStore } from "@/device/key-value-store";
import { createBrowserStore } from "@/workspace/browser/browser-store";
import { FakeApp } from "../../../../tests/fakes/app";
import { BrowserDataSection } from "./browser-data-section";

const ask = vi.fn<() => Promise<boolean>>();
const clearProfile = vi.fn<(ids: string[]) => Promise<void>>();

beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal("desktop", { dialog: { ask }, browser: { clearProfile } });
  render(
    <FakeApp>
      <BrowserDataSection />
    </FakeApp>,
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
