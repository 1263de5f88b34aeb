import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { World } from "../world.ts";

/**
 * Starts the services again that people had started before the daemon's restart. Nothing runs by itself in a workspace
 * that was put away, or whose code somebody has yet to allow.
 */
export async function returnServices({ scripts, workspaces, setups }: World): Promise<void> {
  for (const { workspaceId, name } of await scripts.takeKeptServices()) {
    const workspace = workspaces.directory.get(workspaceId) && workspaces.get(workspaceId);
    if (!workspace || workspace.archiving || setups.isBlocked(workspaceId)) continue;
    await scripts
      .start(workspace, name)
      .catch((error: unknown) => console.warn(`[Services] ${name} has not come back. ${toErrorMessage(error)}`));
  }
}
