import { create } from "zustand";

export interface ImportSessionRequest {
  serverId: string;
  /** The workspace that it is opened for: its sessions are listed first, and come into it. */
  workspace?: { workspaceId: string; cwd: string; onImportedAgent: (agentId: string) => void };
}

interface ImportSessionState {
  /** The last one: the sheet fades out with it, and keeps what became of its import. */
  request: ImportSessionRequest | null;
  isVisible: boolean;
  open: (request: ImportSessionRequest) => void;
  close: () => void;
}

/** What the one import sheet of the app shows. */
export const useImportSessionStore = create<ImportSessionState>((set) => ({
  request: null,
  isVisible: false,
  open: (request) => set({ request, isVisible: true }),
  close: () => set({ isVisible: false }),
}));

export const openImportSession = (request: ImportSessionRequest) => useImportSessionStore.getState().open(request);
