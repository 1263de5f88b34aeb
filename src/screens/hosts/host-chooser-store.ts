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
  /** Grows with every request. */
  requestCount: number;
  /** Takes the place of a request that is still open. */
  open: (request: HostChooserRequest) => void;
  close: () => void;
}

/** What the one chooser of the app shows. */
export const useHostChooserStore = create<HostChooserState>((set) => ({
  request: null,
  requestCount: 0,
  open: (request) => set(({ requestCount }) => ({ request, requestCount: requestCount + 1 })),
  close: () => set({ request: null }),
}));
