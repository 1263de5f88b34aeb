import { create } from "zustand";

export interface ProviderSettingsTarget {
  serverId: string;
  provider: string;
  /** The layer of the overlay from which it is opened. */
  overlayParentLayer?: number;
}

interface ProviderSettingsState {
  serverId: string | null;
  provider: string | null;
  overlayParentLayer: number;
  visible: boolean;
  open: (target: ProviderSettingsTarget) => void;
  /** Keeps what is shown, so that the sheet goes with its content. */
  close: () => void;
}

/** Which provider the one settings sheet of the app shows. */
export const useProviderSettingsStore = create<ProviderSettingsState>((set) => ({
  serverId: null,
  provider: null,
  overlayParentLayer: 0,
  visible: false,
  open: ({ overlayParentLayer = 0, ...target }) => set({ ...target, overlayParentLayer, visible: true }),
  close: () => set({ visible: false }),
}));
