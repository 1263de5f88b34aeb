/*
 * Saves one setting twice, the second time with storage that rejects, and checks that the new
 * value is kept in the query cache while the failure is logged and told.
 */
import { expect, test, vi } from "vitest";
import { queryClient } from "@/base/query-client";
import { keyValueStore } from "@/device/key-value-store";
import { appSettingsStore } from "./app-settings";
import { settingsNotice } from "./unsaved-settings";
import { updateSettings } from "./use-app-settings";

test("a change that cannot be stored counts all the same, and the person hears of it", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const show = vi.fn<(message: string) => void>();
  settingsNotice.connect(show);
  // This save works and must give no notice, which the check for exactly one call below relies on.
  await updateSettings({ codeFontSize: 14 });
  vi.spyOn(keyValueStore, "setItem").mockRejectedValue(new Error("full"));
  await updateSettings({ codeFontSize: 15 });
  expect(show).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/couldn't be saved/));
  expect(log).toHaveBeenCalledWith("[AppSettings] Failed to save settings:", new Error("full"));
  expect(queryClient.getQueryData(appSettingsStore.query.queryKey)).toMatchObject({ codeFontSize: 15 });
});
