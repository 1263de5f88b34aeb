import type { QueryClient } from "@tanstack/query-core";
import { z } from "zod";
import { isRecord } from "@/base/is-record";
import { readValidatedJson, type KeyValueStore } from "@/base/key-value-store";
import { createSerialQueue } from "@/base/serial-queue";
import {
  DEFAULT_CLIENT_SETTINGS,
  normalizeAppSettings,
  parseStoredSettings,
  type ClientSettings,
} from "./client-settings";

export const APP_SETTINGS_KEY = "@ruvak:app-settings";
/** Where earlier versions kept the settings. It is read while the new key is missing, and stays. */
export const LEGACY_SETTINGS_KEY = "@ruvak:settings";
export const SETTINGS_MIGRATIONS_KEY = "@ruvak:settings-migrations";
export const APP_SETTINGS_QUERY_KEY = ["app-settings"];

const AppliedMigrationsSchema = z.strictObject({ applied: z.array(z.string()) });

/** New defaults for those who had the old ones. Each comes once, so that the old value can be chosen again. */
const migrations = [
  {
    id: "steer-default",
    nativeOnly: false,
    migrate: (settings: ClientSettings): ClientSettings =>
      settings.sendBehavior === "interrupt" ? { ...settings, sendBehavior: "steer" } : settings,
  },
  {
    id: "mobile-content-16",
    nativeOnly: true,
    migrate: (settings: ClientSettings): ClientSettings =>
      settings.contentFontSize === 15 ? { ...settings, contentFontSize: 16 } : settings,
  },
];

export type SettingsUpdates = Partial<ClientSettings> | ((current: ClientSettings) => Partial<ClientSettings>);

export interface AppSettingsDeps {
  queryClient: QueryClient;
  storage: KeyValueStore;
  native: boolean;
}

/** Keeps the settings in the query cache, where screens read them, and in storage behind it. */
export function createAppSettingsStore({ queryClient, storage, native }: AppSettingsDeps) {
  // Most steps read, then write: between the two nothing else may write.
  const inTurn = createSerialQueue();

  async function readStored(key: string) {
    const text = await storage.getItem(key);
    if (text === null) return null;
    try {
      return parseStoredSettings(JSON.parse(text));
    } catch {
      console.warn(`[AppSettings] Removing corrupt ${key}: invalid JSON.`);
      await storage.removeItem(key);
      return null;
    }
  }

  /** What other versions of the app keep in the record stays there. */
  function write(record: Record<string, unknown>, settings: ClientSettings): Promise<void> {
    const rowItems = isRecord(record.sidebarRowItems) ? record.sidebarRowItems : {};
    const sidebarRowItems = { ...rowItems, ...settings.sidebarRowItems };
    return storage.setItem(APP_SETTINGS_KEY, JSON.stringify({ ...record, ...settings, sidebarRowItems }));
  }

  async function readOrTakeOver() {
    const stored = await readStored(APP_SETTINGS_KEY);
    if (stored) return stored;
    const legacy = await readStored(LEGACY_SETTINGS_KEY);
    if (!legacy) return { settings: DEFAULT_CLIENT_SETTINGS, record: {}, needsWrite: true };
    const settings = { ...legacy.settings, contentFontSize: legacy.settings.uiBaseFontSize };
    return { settings, record: legacy.record, needsWrite: true };
  }

  async function read(): Promise<ClientSettings> {
    const { settings, record, needsWrite } = await readOrTakeOver();
    const done = await readValidatedJson(storage, SETTINGS_MIGRATIONS_KEY, AppliedMigrationsSchema);
    const applied = done?.applied ?? [];
    const due = migrations.filter(({ id, nativeOnly }) => !applied.includes(id) && (native || !nativeOnly));
    const migrated = due.reduce((current, { migrate }) => migrate(current), settings);
    try {
      if (needsWrite || migrated !== settings) await write(record, migrated);
      if (due.length > 0) {
        await storage.setItem(
          SETTINGS_MIGRATIONS_KEY,
          JSON.stringify({ applied: [...applied, ...due.map(({ id }) => id)] }),
        );
      }
    } catch (error) {
      // A full storage must not cost what could be read. The next start does the same again.
      console.error("[AppSettings] Failed to store what was worked out anew:", error);
    }
    return migrated;
  }

  async function load(): Promise<ClientSettings> {
    try {
      return await inTurn(read);
    } catch (error) {
      console.error("[AppSettings] Failed to load settings:", error);
      throw error;
    }
  }

  const cached = () => queryClient.getQueryData<ClientSettings>(APP_SETTINGS_QUERY_KEY);

  const query = {
    queryKey: APP_SETTINGS_QUERY_KEY,
    // A reset while this was reading is the newer truth.
    queryFn: async () => {
      const loaded = await load();
      return cached() ?? loaded;
    },
    staleTime: Infinity,
    gcTime: Infinity,
  };

  /** All that is stored, older versions' settings included. */
  function loadRecord(): Promise<Record<string, unknown>> {
    return inTurn(async () => (await readStored(APP_SETTINGS_KEY))?.record ?? {});
  }

  /** Changes the cache at once, if the settings have been loaded, and resolves when they are stored. */
  async function save(updates: SettingsUpdates): Promise<void> {
    if (!cached()) await queryClient.fetchQuery(query);
    const current = normalizeAppSettings(cached());
    const changes = typeof updates === "function" ? updates(current) : updates;
    const next = normalizeAppSettings({ ...current, ...changes });
    queryClient.setQueryData(APP_SETTINGS_QUERY_KEY, next);
    await inTurn(async () => write((await readStored(APP_SETTINGS_KEY))?.record ?? {}, next));
  }

  /** Leaves nothing in the record but the defaults. */
  async function reset(): Promise<void> {
    queryClient.setQueryData(APP_SETTINGS_QUERY_KEY, { ...DEFAULT_CLIENT_SETTINGS });
    await inTurn(() => storage.setItem(APP_SETTINGS_KEY, JSON.stringify(DEFAULT_CLIENT_SETTINGS)));
  }

  /** For when another tab has changed what is stored. What is chosen here meanwhile is newer. */
  async function readAgain(): Promise<void> {
    const known = cached();
    const stored = await inTurn(() => readStored(APP_SETTINGS_KEY));
    if (stored && known && cached() === known) queryClient.setQueryData(APP_SETTINGS_QUERY_KEY, stored.settings);
  }

  return { query, load, loadRecord, save, reset, readAgain };
}
