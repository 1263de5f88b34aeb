import { toErrorMessage } from "@/base/error-message";
import { i18n } from "@/i18n/i18n";
import { requireClient } from "@/session/require-client";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { hostPorts } from "../session/host-ports";

/** The workspaces whose pin is being changed. */
const underWay = new Set<string>();

/**
 * Pins a workspace, or takes its pin away. It moves once its host has reported the change; until then another press does
 * nothing.
 */
export async function toggleWorkspacePin(workspace: WorkspacePlace & { pinnedAt: string | null }): Promise<void> {
  const { serverId, workspaceId, pinnedAt } = workspace;
  const key = buildWorkspaceKey(workspace);
  if (underWay.has(key)) return;
  underWay.add(key);
  const disconnected = i18n.t("sidebar.workspace.toasts.hostDisconnected");
  try {
    await requireClient(serverId, disconnected).setWorkspacePinned(workspaceId, pinnedAt === null);
  } catch (error) {
    hostPorts.showError.current?.(toErrorMessage(error) || disconnected);
  } finally {
    underWay.delete(key);
  }
}
