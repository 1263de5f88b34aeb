import type { QueryClient } from "@tanstack/query-core";
import { queryClient } from "@/base/query-client";
import { createSerialQueue } from "@/base/serial-queue";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import {
  DEFAULT_DESKTOP_SETTINGS,
  loadDesktopSettings,
  updatePersistedDesktopSettings,
  type DesktopSettings,
  type DesktopSettingsPatch,
} from "./desktop-settings";

function applyPatch(settings: DesktopSettings, patch: DesktopSettingsPatch): DesktopSettings {
  return {
    releaseChannel: patch.releaseChannel ?? settings.releaseChannel,
    notifications: { ...settings.notifications, ...patch.notifications },
    daemon: { ...settings.daemon, ...patch.daemon },
  };
}

/** Shows the shell's settings with every change that is on its way to the shell; one that fails falls out again. */
export function createDesktopSettingsStore(client: QueryClient) {
  // So that a later answer is always the newer one.
  const inTurn = createSerialQueue();
  let held = DEFAULT_DESKTOP_SETTINGS;
  let underWay: DesktopSettingsPatch[] = [];

  const query = {
    queryKey: ["desktop-settings"],
    queryFn: async () => {
      held = await inTurn(loadDesktopSettings);
      return underWay.reduce(applyPatch, held);
    },
    staleTime: Infinity,
    gcTime: Infinity,
    retry: false,
  };

  function show(patches: DesktopSettingsPatch[]) {
    underWay = patches;
    client.setQueryData(query.queryKey, patches.reduce(applyPatch, held));
  }

  /** Does nothing outside the desktop shell. */
  async function update(patch: DesktopSettingsPatch): Promise<void> {
    if (!isDesktopShellRuntime()) return;
    show([...underWay, patch]);
    try {
      held = await inTurn(() => updatePersistedDesktopSettings(patch));
    } finally {
      show(underWay.filter((other) => other !== patch));
    }
  }

  return { query, update };
}

export const desktopSettingsStore = createDesktopSettingsStore(queryClient);
