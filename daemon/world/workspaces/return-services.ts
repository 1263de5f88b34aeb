import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { World } from "../world.ts";

/**
 * Starts the services again that people had started before the daemon's end. Nothing runs by itself in a workspace that
 * was put away, or whose code somebody has yet to allow.
 */
export function returnServices({ scripts, workspaces, setups }: World): Promise<void> {
  return scripts.returning.bringBack(async ({ workspaceId, name }) => {
    const workspace = workspaces.directory.get(workspaceId) && workspaces.get(workspaceId);
    if (!workspace || workspace.archiving || setups.isBlocked(workspaceId)) return;
    await scripts
      .start(workspace, name)
      .catch((error: unknown) => console.warn(`[Services] ${name} has not come back. ${toErrorMessage(error)}`));
  });
}
