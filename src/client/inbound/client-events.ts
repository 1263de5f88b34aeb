/*
 * Turns a message of the daemon into the event that general listeners receive, or into nothing.
 * `toEvent` chooses by message type, and the event union is built from two helper types: one keeps
 * the payload whole, the other lifts chosen fields to the top and leaves the payload out. It holds
 * no state, so the same message gives the same event each time.
 */
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import type { MessageType, PayloadOf } from "../message-types.ts";

type Whole<Type extends MessageType> = { type: Type; payload: PayloadOf<Type> };
type Parts<Type extends MessageType, Field extends keyof PayloadOf<Type>> = { type: Type } & Pick<
  PayloadOf<Type>,
  Field
>;

/** What a push of the daemon tells, with the id of what it is about on top. */
export type DaemonClientEvent =
  | (Whole<"agent_update"> & { agentId: string })
  | (Whole<"workspace_update"> & { workspaceId: string })
  | (Whole<"workspace_setup_progress"> & { workspaceId: string })
  | Whole<"project.update">
  | Whole<"status">
  | Whole<"providers_snapshot_update">
  | Parts<"agent_stream", "agentId" | "event" | "timestamp" | "seq" | "epoch">
  | Parts<"agent_deleted", "agentId">
  | Parts<"agent_permission_request", "agentId" | "request">
  | Parts<"agent_permission_resolved", "agentId" | "requestId" | "resolution">;

/** Nothing for the messages that make no event. */
export function toEvent(message: SessionOutboundMessage): DaemonClientEvent | undefined {
  switch (message.type) {
    case "agent_update": {
      const { type, payload } = message;
      // An upsert carries the whole agent, any other kind just its id, so the id is read from a
      // different place.
      return { type, agentId: payload.kind === "upsert" ? payload.agent.id : payload.agentId, payload };
    }
    case "workspace_update": {
      const { type, payload } = message;
      return { type, workspaceId: payload.kind === "upsert" ? payload.workspace.id : payload.id, payload };
    }
    case "workspace_setup_progress":
      return { type: message.type, workspaceId: message.payload.workspaceId, payload: message.payload };
    case "project.update":
    case "status":
    case "providers_snapshot_update":
      // The message already has the shape of its event and is passed on as the same object, not a
      // copy.
      return message;
    case "agent_stream": {
      const { agentId, event, timestamp, seq, epoch } = message.payload;
      // A missing `seq` or `epoch` stays out of the event altogether, not present as undefined.
      // The test is against undefined, so a `seq` of 0 is kept.
      const position = { ...(seq !== undefined && { seq }), ...(epoch !== undefined && { epoch }) };
      return { type: message.type, agentId, event, timestamp, ...position };
    }
    case "agent_deleted":
      return { type: message.type, agentId: message.payload.agentId };
    case "agent_permission_request": {
      const { agentId, request } = message.payload;
      return { type: message.type, agentId, request };
    }
    case "agent_permission_resolved": {
      const { agentId, requestId, resolution } = message.payload;
      return { type: message.type, agentId, requestId, resolution };
    }
    default:
      // A new message type ends here, and stays unheard by event listeners, until it gets a case
      // and a member in the union.
      return undefined;
  }
}
