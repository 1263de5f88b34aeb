import type { ClientCore } from "../client-core.ts";
import type { Collaborators } from "../collaborators.ts";
import { presenceOperations } from "./presence.ts";
import { sessionEventOperations } from "./session-events.ts";

/** Every operation of `DaemonClient`, a family a line. */
export function createOperations(core: ClientCore, _collaborators: Collaborators) {
  return {
    ...presenceOperations(core),
    ...sessionEventOperations(core),
  };
}

export type Operations = ReturnType<typeof createOperations>;
