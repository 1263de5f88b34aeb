/*
 * Checks that an answer given for good holds for the next address even when it can't be stored.
 * The desktop bridge, storage writes and console.error are replaced, while the settings code runs
 * as it is.
 */
import { expect, test, vi } from "vitest";
import { keyValueStore } from "@/device/key-value-store";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { openServiceUrl } from "./open-service-url";

test("an answer for good counts at once, and opens the address also where it can't be kept", async () => {
  await updateSettings({ serviceUrlBehavior: "ask" });
  const askWithCheckbox = vi.fn<() => Promise<object>>(async () => ({ confirmed: true, dontAskAgain: true }));
  vi.stubGlobal("desktop", { platform: "linux", dialog: { askWithCheckbox } });
  // Comes after the first updateSettings, so this rejection meets only the later save.
  vi.spyOn(keyValueStore, "setItem").mockRejectedValue(new Error("full"));
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const openInApp = vi.fn<(url: string) => void>();
  for (const port of [1, 2]) await openServiceUrl(`http://localhost:${port}`, { openInApp });
  expect(openInApp.mock.calls.flat()).toEqual(["http://localhost:1", "http://localhost:2"]);
  expect(askWithCheckbox).toHaveBeenCalledOnce();
  // The save is not awaited by openServiceUrl, so its failure may be logged later.
  await vi.waitFor(() => expect(log).toHaveBeenCalledWith("[AppSettings] Failed to save settings:", expect.any(Error)));
});
