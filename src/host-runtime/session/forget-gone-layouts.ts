import { getLastWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { isWorkspaceArchivePending } from "@/replica/directory/workspace-archive-pending";
import { getDraftStore } from "@/session/drafts/draft-store";
import { holdsDraft } from "@/session/drafts/holds-draft";
import { sessionStore } from "@/session/session-store";
import { buildWorkspaceKey, findServerIdOfWorkspaceKey } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";

/**
 * Forgets how the tabs stood in workspaces that the host no longer has: other devices archive, too. What is on screen
 * stays, and so does whatever leads to a message that is half written. To be called once the host has told of them all.
 * A host that has none at all may only miss its data for a moment, so that nothing goes then.
 */
export async function forgetGoneLayouts(serverId: string): Promise<void> {
  const store = getWorkspaceLayoutStore();
  const drafts = getDraftStore().getState();
  await Promise.all([store.kept?.ready, drafts.flush()]);
  const { sessions } = sessionStore.getState();
  const workspaces = sessions.get(serverId)?.workspaces;
  if (!workspaces?.size || !drafts.isRead()) return;
  const serverIds = [...sessions.keys()];
  const last = getLastWorkspaceSelection();
  const kept = new Set([...workspaces.keys()].map((workspaceId) => buildWorkspaceKey({ serverId, workspaceId })));
  if (last) kept.add(buildWorkspaceKey(last));
  const { getWorkspaceTabs, purgeWorkspaces } = store.getState();
  purgeWorkspaces(
    (key) =>
      !kept.has(key) &&
      findServerIdOfWorkspaceKey(key, serverIds) === serverId &&
      !isWorkspaceArchivePending({ serverId, workspaceId: key.slice(serverId.length + 1) }) &&
      !getWorkspaceTabs(key).some(({ target }) => holdsDraft(serverId, target)),
  );
}
