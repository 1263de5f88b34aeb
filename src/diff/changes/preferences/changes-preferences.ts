import type { QueryClient } from "@tanstack/query-core";
import { z } from "zod";
import { readValidatedJson, readValidatedString, type KeyValueStore } from "@/base/key-value-store";

export const CHANGES_PREFERENCES_STORAGE_KEY = "@ruvak:changes-preferences";
/** Where older versions kept whether lines wrap. */
export const LEGACY_WRAP_LINES_STORAGE_KEY = "diff-wrap-lines";
export const CHANGES_PREFERENCES_QUERY_KEY = ["changes-preferences"] as const;

const fields = {
  layout: z.enum(["unified", "split"]),
  desktopTreeVisible: z.boolean(),
  wrapLines: z.boolean(),
  hideWhitespace: z.boolean(),
  inlineDiff: z.boolean(),
  commitsCollapsed: z.boolean(),
};
const ChangesPreferencesSchema = z.object(fields);
/** How the device shows changes, whatever host they are on. */
export type ChangesPreferences = z.infer<typeof ChangesPreferencesSchema>;

export const DEFAULT_CHANGES_PREFERENCES: ChangesPreferences = {
  layout: "unified",
  desktopTreeVisible: false,
  wrapLines: false,
  hideWhitespace: false,
  inlineDiff: false,
  commitsCollapsed: true,
};

/** The record used to say "tree" or "flat" in place of `desktopTreeVisible`. */
const StoredPreferencesSchema = z.strictObject({ ...fields, viewMode: z.enum(["flat", "tree"]) }).partial();

/** What is malformed is replaced by the defaults. */
export async function loadChangesPreferencesFromStorage(storage: KeyValueStore): Promise<ChangesPreferences> {
  const stored = await readValidatedJson(storage, CHANGES_PREFERENCES_STORAGE_KEY, StoredPreferencesSchema);
  if (stored) {
    const { viewMode, ...known } = stored;
    return { ...DEFAULT_CHANGES_PREFERENCES, desktopTreeVisible: viewMode === "tree", ...known };
  }
  const wraps = await readValidatedString(storage, LEGACY_WRAP_LINES_STORAGE_KEY, z.enum(["true", "false"]));
  const preferences = { ...DEFAULT_CHANGES_PREFERENCES, wrapLines: wraps === "true" };
  await storage.setItem(CHANGES_PREFERENCES_STORAGE_KEY, JSON.stringify(preferences));
  return preferences;
}

interface Save {
  queryClient: QueryClient;
  updates: Partial<ChangesPreferences>;
  storage: KeyValueStore;
}

/** Shows them at once and then writes them. To be called when the record has been loaded, or it starts from the defaults. */
export async function saveChangesPreferences({ queryClient, updates, storage }: Save): Promise<void> {
  const known = queryClient.getQueryData<ChangesPreferences>(CHANGES_PREFERENCES_QUERY_KEY);
  const preferences = { ...(known ?? DEFAULT_CHANGES_PREFERENCES), ...updates };
  queryClient.setQueryData(CHANGES_PREFERENCES_QUERY_KEY, preferences);
  await storage.setItem(CHANGES_PREFERENCES_STORAGE_KEY, JSON.stringify(preferences));
}

export const changesPreferencesQuery = (storage: KeyValueStore) => ({
  queryKey: CHANGES_PREFERENCES_QUERY_KEY,
  queryFn: () => loadChangesPreferencesFromStorage(storage),
  staleTime: Infinity,
  gcTime: Infinity,
});

/** The same where the preferences may not be loaded yet: saving one choice must not lose the others. */
export async function updateChangesPreferences({ queryClient, updates, storage }: Save): Promise<void> {
  await queryClient.fetchQuery(changesPreferencesQuery(storage));
  await saveChangesPreferences({ queryClient, updates, storage });
}
