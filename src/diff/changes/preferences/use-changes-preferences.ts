import { useQuery, useQueryClient } from "@tanstack/react-query";
import { keyValueStore } from "@/device/key-value-store";
import {
  changesPreferencesQuery,
  DEFAULT_CHANGES_PREFERENCES,
  updateChangesPreferences,
  type ChangesPreferences,
} from "./changes-preferences";

const query = changesPreferencesQuery(keyValueStore);

/** How changes are shown, the same in all views; the defaults until it has been loaded. */
export function useChangesPreferences() {
  const queryClient = useQueryClient();
  const { data: preferences = DEFAULT_CHANGES_PREFERENCES, isLoading } = useQuery(query);
  /** Logs a failure. What was chosen then holds until the app is closed. */
  const updatePreferences = (updates: Partial<ChangesPreferences>) =>
    updateChangesPreferences({ queryClient, updates, storage: keyValueStore }).catch((error: unknown) =>
      console.error("[ChangesPreferences] A choice could not be saved", error),
    );
  return { preferences, isLoading, updatePreferences };
}
