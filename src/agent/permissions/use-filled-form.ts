import { useStore } from "zustand";
import { EMPTY_FORM, type FilledForm } from "./filled-form";
import { getFilledFormsStore } from "./filled-forms-store";

/** What is filled in so far for a request, and what puts another state in its place. */
export function useFilledForm(key: string) {
  const store = getFilledFormsStore();
  const form = useStore(store, ({ forms }) => forms[key] ?? EMPTY_FORM);
  const isRead = useStore(store, (state) => state.isRead);
  return { form, isRead, fill: (next: FilledForm) => store.getState().fill(key, next) };
}
