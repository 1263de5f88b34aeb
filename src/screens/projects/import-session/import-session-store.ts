import { create } from "zustand";

export interface ImportSessionRequest {
  serverId: string;
  /** The workspace that it is opened for: its sessions are listed first, and come into it. */
  workspace?: { workspaceId: string; cwd: string; onImportedAgent: (agentId: string) => void };
}

interface ImportSessionState {
  /** Null while it is closed. */
  request: ImportSessionRequest | null;
  open: (request: ImportSessionRequest) => void;
  close: () => void;
}

/** What the one import sheet of the app shows. */
export const useImportSessionStore = create<ImportSessionState>((set) => ({
  request: null,
  open: (request) => set({ request }),
  close: () => set({ request: null }),
}));

export const openImportSession = (request: ImportSessionRequest) => useImportSessionStore.getState().open(request);
