import { createDialogStore } from "@/ui/sheets/create-dialog-store";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";

/** The workspace that gets another name from its row. */
export const useWorkspaceRenameStore = createDialogStore<SidebarWorkspaceEntry>();
