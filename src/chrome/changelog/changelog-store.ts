/*
 * Keeps one flag for whether the change log is shown; components subscribe through the hook, while
 * openChangelog sets it from plain code.
 */
import { create } from "zustand";

interface ChangelogState {
  visible: boolean;
  open: () => void;
  close: () => void;
}

export const useChangelogStore = create<ChangelogState>((set) => ({
  visible: false,
  open: () => set({ visible: true }),
  close: () => set({ visible: false }),
}));

/** Shows what is new in the app. */
export function openChangelog(): void {
  useChangelogStore.getState().open();
}
