import { create } from "zustand";

export interface HostChooserRequest {
  title: string;
  /** Who may be chosen, in the order shown. */
  serverIds: readonly string[];
  onChooseHost: (serverId: string) => void;
}

interface HostChooserState {
  /** Null while nobody is asked. */
  request: HostChooserRequest | null;
  /** Takes the place of a request that is still open. */
  open: (request: HostChooserRequest) => void;
  close: () => void;
}

/** What the one chooser of the app shows. */
export const useHostChooserStore = create<HostChooserState>((set) => ({
  request: null,
  open: (request) => set({ request }),
  close: () => set({ request: null }),
}));
