import { z } from "zod";
import { queryClient } from "@/base/query-client";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { keyValueStore } from "@/device/key-value-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import { isNative } from "@/device/platform";
import { APP_SETTINGS_KEY, createAppSettingsStore } from "./app-settings-store";
import type { ClientSettings } from "./client-settings";
import { loadDesktopSettings, migrateLegacyDesktopSettings, type DesktopSettings } from "./desktop-settings";

export const appSettingsStore = createAppSettingsStore({ queryClient, storage: keyValueStore, native: isNative });

/** A choice holds in every tab at once, and none writes over what was chosen in another. */
export function followSettingsOfOtherTabs(): void {
  subscribeStoredByOtherTabs(APP_SETTINGS_KEY, () => {
    appSettingsStore.readAgain().catch((error: unknown) => {
      console.warn("[AppSettings] What another tab has changed could not be read", error);
    });
  });
}

/** The settings with those two that the desktop shell keeps. */
export interface AppSettings extends ClientSettings {
  manageBuiltInDaemon: boolean;
  releaseChannel: DesktopSettings["releaseChannel"];
}

export function mergeDesktopSettings(settings: ClientSettings, desktop: DesktopSettings): AppSettings {
  const { releaseChannel, daemon } = desktop;
  return { ...settings, manageBuiltInDaemon: daemon.manageBuiltInDaemon, releaseChannel };
}

const LegacyDesktopSettingsSchema = z.object({
  manageBuiltInDaemon: z.boolean().optional().catch(undefined),
  releaseChannel: z.enum(["stable", "beta"]).optional().catch(undefined),
});

/** Reads both stores, after handing over to the shell what earlier versions kept for it among the app's settings. */
export async function loadSettingsFromStorage(): Promise<AppSettings> {
  const settings = await appSettingsStore.load();
  if (isDesktopShellRuntime()) {
    const legacy = LegacyDesktopSettingsSchema.parse(await appSettingsStore.loadRecord());
    const present = Object.values(legacy).some((value) => value !== undefined);
    if (present) await migrateLegacyDesktopSettings(legacy);
  }
  return mergeDesktopSettings(settings, await loadDesktopSettings());
}
