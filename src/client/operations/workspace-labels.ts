import { SessionInboundMessageSchema } from "../../protocol/session-messages.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf, OutgoingRequest } from "../message-types.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";
import { createAsk } from "./ask.ts";

type Options<Type extends OutgoingRequest["type"]> = FieldsOf<Type> & { requestId?: string };

/** The labels that a host's workspaces can wear. */
export function workspaceLabelOperations({ requests, subscriptions }: ClientCore) {
  const ask = createAsk(requests);

  return {
    listWorkspaceLabels: ({ requestId, sync }: Omit<Options<"workspace.label.list.request">, "subscribe"> = {}) =>
      ask(checked({ type: "workspace.label.list.request", sync }), requestId),
    observeWorkspaceLabels: (options?: ObserveOptions) =>
      subscriptions.observe(
        "workspace.label.list.response",
        { type: "workspace.label.list.request", subscribe: {} },
        options,
      ),
    setWorkspaceLabel: ({ requestId, ...assignment }: Options<"workspace.label.assignment.set.request">) =>
      ask(checked({ type: "workspace.label.assignment.set.request", ...assignment }), requestId),
    updateWorkspaceLabel: ({ requestId, ...change }: Options<"workspace.label.update.request">) =>
      ask(checked({ type: "workspace.label.update.request", ...change }), requestId),
    deleteWorkspaceLabel: ({ requestId, name }: Options<"workspace.label.delete.request">) =>
      ask(checked({ type: "workspace.label.delete.request", name }), requestId),
    /** How many workspaces would lose the label. */
    inspectWorkspaceLabelDelete: ({ requestId, name }: Options<"workspace.label.delete.inspect.request">) =>
      ask(checked({ type: "workspace.label.delete.inspect.request", name }), requestId),
  };
}

/** A label that cannot be is the caller's mistake: it is thrown at once, not with the answer. */
function checked<Request extends OutgoingRequest>(request: Request): Request {
  SessionInboundMessageSchema.parse({ ...request, requestId: "" });
  return request;
}
