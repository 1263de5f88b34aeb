/*
 * Decides for one subscription at a time whether a push belongs to it, by comparing the push with
 * the request that opened the subscription. Some pushes carry the subscription's id, while others
 * are matched by agent, terminal, directory or just their type. No state is kept, so the same push
 * can be of interest to several subscriptions.
 */
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import type { OutgoingRequest } from "../message-types.ts";

/** What a subscription asked for, under the id that this client gave it. */
export interface LegacyInterest {
  id: string;
  query: OutgoingRequest;
}

/** Whether a push, which need not name a subscription, is one that this subscription asked for. */
export function isOfInterest({ id, query }: LegacyInterest, message: SessionOutboundMessage): boolean {
  switch (query.type) {
    case "fetch_agents_request":
      // Matches on the type alone: whatever else the query asks for is not looked at here.
      return message.type === "agent_update";
    case "fetch_workspaces_request":
      return message.type === "workspace_update";
    case "workspace.label.list.request":
      return message.type === "workspace.label.update";
    case "fs.file.subscribe.request":
      return message.type === "fs.file.update" && message.payload.subscriptionId === id;
    case "subscribe_checkout_diff_request":
      return message.type === "checkout_diff_update" && message.payload.subscriptionId === id;
    case "agent.timeline.set_subscription.request":
      return (
        (message.type === "agent_stream" || message.type === "agent.timeline.replacement") &&
        query.agentIds.includes(message.payload.agentId)
      );
    case "session.events.set_subscription.request": {
      const events: readonly string[] = query.events;
      // A status push is looked up under a joined name: with `payload.status` "busy" it needs
      // "status.busy" in `events`, and a bare "status" would not match it.
      return events.includes(message.type === "status" ? `status.${message.payload.status}` : message.type);
    }
    case "browser.host.register.request":
      return message.type === "browser.automation.execute.request";
    case "subscribe_terminal_request":
      return message.type === "terminal_stream_exit" && message.payload.terminalId === query.terminalId;
    case "subscribe_terminals_request":
      return message.type === "terminals_changed" && message.payload.cwd === query.cwd;
    default:
      return false;
  }
}
