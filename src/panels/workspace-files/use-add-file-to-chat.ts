/*
 * Looks in the layout of a workspace for the chat that a file should go to, and attaches the file
 * to the draft there. One lookup serves both results: while rendering it tells whether there is
 * such a chat, and on adding it runs again on the layout of that moment.
 */
import { ownEntry } from "@/base/own-entry";
import { getDraftStore } from "@/session/drafts/draft-store";
import { createWorkspaceFileAttachment } from "@/session/workspace-file-attachment";
import { buildWorkspaceTabPersistenceKey } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import type { WorkspaceLayoutStoreState } from "@/session/workspace-layout/layout-store";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import { uncoverScreen } from "../panel-state/uncover-screen";
import { resolveFocusedChatTarget } from "./focused-chat-target";

interface Place {
  serverId: string;
  workspaceId?: string | null | undefined;
}

/** Puts files of a workspace into the message that is being written there. */
export function useAddFileToChat({ serverId, workspaceId }: Place) {
  const workspaceKey = buildWorkspaceTabPersistenceKey({ serverId, workspaceId: workspaceId ?? "" });
  const findChat = ({ layoutByWorkspace }: WorkspaceLayoutStoreState) =>
    workspaceKey === null
      ? null
      : resolveFocusedChatTarget({ serverId, layout: ownEntry(layoutByWorkspace, workspaceKey) });
  // The lookup builds a new object each time; compared with null it gives a boolean, which stays
  // equal while the answer does.
  const canAddToChat = useWorkspaceLayoutStore((state) => findChat(state) !== null);

  /** Resolves once the file is in the draft and the chat in sight. */
  async function addFile(path: string): Promise<void> {
    const layouts = getWorkspaceLayoutStore().getState();
    const chat = findChat(layouts);
    if (!chat || workspaceKey === null) return;
    const attachment = createWorkspaceFileAttachment({ path });
    // Awaited before the focus moves, so a failure leaves the person where they are. The chat was
    // chosen before the wait: file and focus go to the same one.
    await getDraftStore().getState().attachWorkspaceFile({ draftKey: chat.draftKey, attachment });
    layouts.focusTab(workspaceKey, chat.tabId);
    uncoverScreen();
  }
  return { addFile, canAddToChat };
}
