import { hostSupportsFeature } from "../../protocol/server-info.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import { createAsk } from "./ask.ts";

export type LegacyWorkspaceInput = Pick<
  FieldsOf<"workspace.create.request">,
  "source" | "idempotencyKey" | "title" | "firstAgentContext"
>;

/** How the creation client has a workspace made by a daemon that reports no progress of creations. */
export function legacyWorkspaceOperations({ connection, requests }: ClientCore) {
  const ask = createAsk(requests);
  return {
    createLegacyWorkspace: (input: LegacyWorkspaceInput, requestId?: string) => {
      const { source, title, firstAgentContext } = input;
      const keepsReceipts = hostSupportsFeature(connection.serverInfo, "workspaceRequestReceipts");
      const idempotencyKey = keepsReceipts ? input.idempotencyKey : undefined;
      return ask({ type: "workspace.create.request", source, idempotencyKey, title, firstAgentContext }, requestId);
    },
  };
}
