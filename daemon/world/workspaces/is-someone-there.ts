import type { World } from "../world.ts";

/** Whether the workspace would go from under a person's hands: they have a terminal there, or look at an agent of it. */
export function isSomeoneThere({ terminals, agents, presence }: World, workspaceId: string): boolean {
  return terminals.isPersonIn(workspaceId) || agents.inWorkspace(workspaceId).some(({ id }) => presence.isShown(id));
}
