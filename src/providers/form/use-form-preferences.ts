import { useEffect } from "react";
import { useStore } from "zustand";
import { getFormPreferencesStore, reportFailedRead, type FormPreferencesStore } from "./form-preferences-store";

/** What was last chosen for an agent. It changes only once a choice is written. */
export function useFormPreferences(): Pick<FormPreferencesStore, "preferences" | "isLoading" | "updatePreferences"> {
  const store = getFormPreferencesStore();
  useEffect(() => void store.getState().load().catch(reportFailedRead), [store]);
  const preferences = useStore(store, (state) => state.preferences);
  const isLoading = useStore(store, (state) => state.isLoading);
  return { preferences, isLoading, updatePreferences: store.getState().updatePreferences };
}

/** For code that only writes: its component is not drawn anew when something was chosen. */
export function useUpdateFormPreferences(): FormPreferencesStore["updatePreferences"] {
  return getFormPreferencesStore().getState().updatePreferences;
}
