import { WorkspaceLabels } from "./workspace-labels.ts";

/** What the daemon holds and works on. It knows nothing of clients or their messages. */
export interface World {
  labels: WorkspaceLabels;
}

/** `home` is the folder of the daemon's own data. */
export async function openWorld(home: string): Promise<World> {
  return { labels: await WorkspaceLabels.open(home) };
}
