import type { ClientCore } from "./client-core.ts";
import { CreationClient } from "./creations/creation-client.ts";
import { FileDownloads } from "./files/file-downloads.ts";
import { ProviderSnapshotUpdates } from "./provider-snapshot-updates.ts";
import { TerminalStreamRouter } from "./terminals/terminal-stream-router.ts";

/** Parts of the client that keep a state of their own and have a fixed place in the way of a message. */
export interface Collaborators {
  creations: CreationClient;
  providerSnapshots: ProviderSnapshotUpdates;
  files: FileDownloads;
  terminals: TerminalStreamRouter;
}

export function createCollaborators(core: ClientCore): Collaborators {
  return {
    creations: new CreationClient(core),
    providerSnapshots: new ProviderSnapshotUpdates(core),
    files: new FileDownloads(core),
    terminals: new TerminalStreamRouter((error) => core.logger.error({ err: error }, "Terminal listener failed")),
  };
}
