/*
 * Presents the app's own settings and those of the desktop shell as one set. Reading merges the
 * results of both queries, with defaults for whichever has no data yet. Writing splits a change
 * again and hands each store its part. With a selector a component gets only the selected value,
 * and without one it gets everything along with the loading state, the error and the functions for
 * changes.
 */
import { useQueries } from "@tanstack/react-query";
import { appSettingsStore, mergeDesktopSettings, type AppSettings } from "./app-settings";
import { DEFAULT_CLIENT_SETTINGS, type ClientSettings } from "./client-settings";
import { DEFAULT_DESKTOP_SETTINGS } from "./desktop-settings";
import { desktopSettingsStore } from "./desktop-settings-store";
import { useAppSettings } from "./use-app-settings";
import { useDesktopSettings } from "./use-desktop-settings";

/**
 * The order matters, since combine below takes the results by position.
 */
const queries = [appSettingsStore.query, desktopSettingsStore.query] as const;

function useSelectedSettings<Selected>(selector: (settings: AppSettings) => Selected): Selected {
  return useQueries({
    queries,
    combine: ([app, desktop]) =>
      selector(mergeDesktopSettings(app.data ?? DEFAULT_CLIENT_SETTINGS, desktop.data ?? DEFAULT_DESKTOP_SETTINGS)),
  });
}

function useAllSettings() {
  const app = useAppSettings();
  const desktop = useDesktopSettings();

  // The two named fields belong to the desktop shell, and the rest goes to the app's store.
  // Undefined values are dropped first, so { theme: undefined } causes no save.
  async function updateSettings({ manageBuiltInDaemon, releaseChannel, ...patch }: Partial<AppSettings>) {
    const given = Object.entries(patch).filter(([, value]) => value !== undefined);
    const changes: Partial<ClientSettings> = Object.fromEntries(given);
    // Both parts start at once, and a failure of one doesn't take back the other. The test is for
    // undefined because false is a real choice for manageBuiltInDaemon.
    await Promise.all([
      given.length > 0 && app.updateSettings(changes),
      (manageBuiltInDaemon ?? releaseChannel) !== undefined &&
        desktop.updateSettings({
          ...(releaseChannel !== undefined && { releaseChannel }),
          ...(manageBuiltInDaemon !== undefined && { daemon: { manageBuiltInDaemon } }),
        }),
    ]);
  }

  // The complete defaults serve as the patch, so desktop fields that updateSettings above can't
  // reach, such as playSound, are reset too.
  async function resetSettings() {
    await Promise.all([app.resetSettings(), desktop.updateSettings(DEFAULT_DESKTOP_SETTINGS)]);
  }

  return {
    settings: mergeDesktopSettings(app.settings, desktop.settings),
    isLoading: app.isLoading || desktop.isLoading,
    error: app.error ?? desktop.error,
    updateSettings,
    resetSettings,
  };
}

/** With a selector, draws the component anew only when what it selects changes. */
export function useSettings<Selected>(selector: (settings: AppSettings) => Selected): Selected;
export function useSettings(): ReturnType<typeof useAllSettings>;
export function useSettings<Selected>(selector?: (settings: AppSettings) => Selected) {
  // A call has a selector or has none, for good, so its hooks are always the same.
  // oxlint-disable-next-line react/hooks, react/rules-of-hooks
  return selector ? useSelectedSettings(selector) : useAllSettings();
}
