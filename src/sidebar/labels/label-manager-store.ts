/*
 * Holds the request that opens the label manager; it carries just `true`.
 */
import { createDialogStore } from "@/ui/sheets/create-dialog-store";

export const useLabelManagerStore = createDialogStore<true>();
