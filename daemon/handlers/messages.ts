import type { MessageFamily } from "../sessions/message-family.ts";
import { connection } from "./connection.ts";
import { workspaceLabels } from "./workspace-labels.ts";

/** Several families as one. */
export function joinFamilies(families: readonly MessageFamily[]): Required<MessageFamily> {
  return {
    features: families.flatMap(({ features = [] }) => features),
    handlers: Object.assign({}, ...families.map(({ handlers }) => handlers)),
    events: Object.assign({}, ...families.map(({ events }) => events)),
  };
}

/** Every message that the daemon answers. It refuses all others. */
export const messages = joinFamilies([connection, workspaceLabels]);
