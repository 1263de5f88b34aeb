import type { CreationSnapshot } from "../protocol/creation-records.ts";
import type { FileTransferFrame } from "../protocol/wire/file-transfer-frame.ts";
import type { TerminalStreamFrame } from "../protocol/wire/terminal-stream-frame.ts";
import type { ClientCore } from "./client-core.ts";
import type { MessageOf } from "./message-types.ts";

/** Parts of the client that keep a state of their own and have a fixed place in the way of a message. */
export interface Collaborators {
  creations: {
    /** News of a creation that came without a subscription. */
    receive(creation: CreationSnapshot): void;
    /** A connection is ready, and the subscriptions are on their way. */
    reconnect(): void;
    close(): void;
  };
  providerSnapshots: {
    /** A snapshot that was only named: to be fetched and delivered later. */
    receive(reference: MessageOf<"providers_snapshot_update">): void;
    /** Forgets what is being fetched: the connection is gone. */
    clear(): void;
  };
  files: { handleFileTransferFrame(frame: FileTransferFrame): void };
  terminals: {
    handleFrame(frame: TerminalStreamFrame): void;
    /** The connection is gone, and the slots with it. */
    clearSlots(): void;
  };
}

const nothing = () => {};

export function createCollaborators(_core: ClientCore): Collaborators {
  return {
    creations: { receive: nothing, reconnect: nothing, close: nothing },
    providerSnapshots: { receive: nothing, clear: nothing },
    files: { handleFileTransferFrame: nothing },
    terminals: { handleFrame: nothing, clearSlots: nothing },
  };
}
