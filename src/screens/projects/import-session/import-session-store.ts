import { createDialogStore } from "@/ui/sheets/create-dialog-store";

export interface ImportSessionRequest {
  serverId: string;
  /** The workspace that it is opened for: its sessions are listed first, and come into it. */
  workspace?: { workspaceId: string; cwd: string; onImportedAgent: (agentId: string) => void };
}

export const useImportSessionStore = createDialogStore<ImportSessionRequest>();
export const openImportSession = useImportSessionStore.getState().open;

/** Only that request: an import that ends late must not close what was opened since. */
export function closeImportSession(request: ImportSessionRequest): void {
  const { request: current, close } = useImportSessionStore.getState();
  if (current === request) close();
}
