import { createDialogStore } from "@/ui/sheets/create-dialog-store";

export interface HostChooserRequest {
  title: string;
  /** Who may be chosen, in the order shown. */
  serverIds: readonly string[];
  onChooseHost: (serverId: string) => void;
}

export const useHostChooserStore = createDialogStore<HostChooserRequest>();
