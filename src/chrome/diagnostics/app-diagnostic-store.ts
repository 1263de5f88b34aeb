import { create } from "zustand";

interface AppDiagnosticState {
  visible: boolean;
  open: () => void;
  close: () => void;
}

/** Whether the report on the app and its hosts is shown. */
export const useAppDiagnosticStore = create<AppDiagnosticState>((set) => ({
  visible: false,
  open: () => set({ visible: true }),
  close: () => set({ visible: false }),
}));
