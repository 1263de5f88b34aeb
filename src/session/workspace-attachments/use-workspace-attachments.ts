/*
 * Gives a component the attachments of several scopes as one list.
 */
import { shallow } from "zustand/shallow";
import { useStoreWhileActive } from "@/device/panel-activity";
import type { WorkspaceAttachment } from "../composer-attachment";
import { collectWorkspaceAttachmentsForScopes, workspaceAttachmentsStore } from "./workspace-attachments-store";

/** The same list as long as these scopes hold the same. */
export function useWorkspaceAttachmentsForScopes(scopeKeys: readonly string[] = []): readonly WorkspaceAttachment[] {
  // Two or more filled scopes are joined into a new array on each read, so `shallow` compares the
  // items and not the array.
  return useStoreWhileActive(
    workspaceAttachmentsStore,
    ({ attachmentsByScope }) => collectWorkspaceAttachmentsForScopes({ attachmentsByScope, scopeKeys }),
    shallow,
  );
}
