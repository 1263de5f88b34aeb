import { newId } from "../../base/random.ts";
import type { ClientCapabilities } from "../../protocol/frames.ts";
import { hostSupportsFeature, type ServerInfoStatusPayload } from "../../protocol/server-info.ts";
import type { SessionInboundMessage, SessionOutboundMessage } from "../../protocol/session-messages.ts";
import { readAttention } from "../inbound/message-listeners.ts";
import type { OutgoingMessage, OutgoingRequest } from "../message-types.ts";
import { unprepared, type PreparedRequest } from "../requests/requests.ts";
import { isOfInterest, type LegacyInterest } from "./legacy-interest.ts";
import { LegacyWorkspaces, placeAgents } from "./legacy-workspaces.ts";

type Query<Type extends OutgoingRequest["type"]> = Extract<OutgoingRequest, { type: Type }>;

interface LegacySubscriptionsOptions {
  info: ServerInfoStatusPayload;
  browserHost: ClientCapabilities["browser_host"];
  /** Sends a message, as long as the connection lasts. Its answer is not awaited. */
  tell(message: OutgoingMessage): void;
  /** Shows a message to the requests that wait for answers. */
  answer(message: SessionOutboundMessage): void;
}

/** The events that older daemons can be asked for. They send the others to everyone. */
const LEGACY_EVENTS: ReadonlySet<string> = new Set([
  "project.update",
  "providers_snapshot_update",
  "agent_attention_required",
  "agent_permission_request",
  "agent_permission_resolved",
]);

/**
 * Plays the daemon's part in subscriptions, on one connection to a daemon that does not own them: such a daemon takes
 * the ids from its clients, tells everyone of much, and may know no workspaces.
 */
export class LegacySubscriptions {
  readonly #options: LegacySubscriptionsOptions;
  readonly #interests = new Map<string, LegacyInterest>();
  readonly #workspaces: LegacyWorkspaces | undefined;
  /** The directories whose terminals are asked for, by request: the answer names only the directory. */
  readonly #terminalLists = new Map<string, string>();

  constructor(options: LegacySubscriptionsOptions) {
    this.#options = options;
    if (!hostSupportsFeature(options.info, "workspaceMultiplicity")) this.#workspaces = new LegacyWorkspaces();
  }

  /** `ask` sends the request that the daemon understands and hands over the answer's payload. */
  async start<Snapshot>(
    query: OutgoingRequest,
    ask: (request: OutgoingRequest, deliver: (payload: Snapshot) => void) => Promise<unknown>,
    deliver: (payload: Snapshot) => void,
  ): Promise<void> {
    const id = newLegacyId();
    const interest = { id, query };
    this.#interests.set(id, interest);
    try {
      const request = this.#requestOf(interest);
      if (request) {
        await ask(request, (payload) => deliver({ ...payload, subscriptionId: id }));
      } else {
        const agentIds = "agentIds" in query ? { agentIds: query.agentIds } : {};
        // No daemon answers, so this takes the form of the answer that belongs to the query.
        deliver({ requestId: id, subscriptionId: id, ...agentIds } as Snapshot);
      }
    } catch (error) {
      const farewell = this.release(id);
      if (farewell) this.#options.tell(farewell);
      throw error;
    }
  }

  /** Gives the message that ends the subscription for the daemon, if it has to know. */
  release(id: string): OutgoingMessage | undefined {
    const interest = this.#interests.get(id);
    if (!interest) return undefined;
    this.#interests.delete(id);
    const { query } = interest;
    switch (query.type) {
      case "fs.file.subscribe.request":
        return { type: "fs.file.unsubscribe.request", requestId: newId(), subscriptionId: id };
      case "subscribe_checkout_diff_request":
        return { type: "unsubscribe_checkout_diff_request", subscriptionId: id };
      case "agent.timeline.set_subscription.request":
      case "session.events.set_subscription.request": {
        const rest = this.#requestOf(interest);
        return rest && { ...rest, requestId: newId() };
      }
      case "subscribe_terminal_request": {
        const { terminalId } = query;
        const isShared = this.#queries(query.type).some((other) => other.terminalId === terminalId);
        return isShared ? undefined : { type: "unsubscribe_terminal_request", terminalId };
      }
      case "subscribe_terminals_request": {
        const { cwd, workspaceId } = query;
        const isSame = (other: typeof query) => other.cwd === cwd && other.workspaceId === workspaceId;
        const isShared = this.#queries(query.type).some(isSame);
        return isShared ? undefined : { type: "unsubscribe_terminals_request", cwd, workspaceId };
      }
      default:
        return undefined;
    }
  }

  owns(message: SessionOutboundMessage): boolean {
    return [...this.#interests.values()].some((interest) => isOfInterest(interest, message));
  }

  /** Delivers a copy for each subscription that the message belongs to, with that one's id. */
  receive(message: SessionOutboundMessage, deliver: (message: SessionOutboundMessage) => void): void {
    const attention = message.type === "agent_stream" && readAttention(message.payload);
    const messages: SessionOutboundMessage[] = [message, ...(this.#workspaces?.update(message) ?? [])];
    if (attention) messages.push({ type: "agent_attention_required", payload: attention });
    for (const one of messages) {
      for (const interest of this.#interests.values()) {
        if (isOfInterest(interest, one)) deliver(addressTo(interest.id, one));
      }
    }
    if (message.type !== "terminals_changed") return;
    for (const [requestId, cwd] of this.#terminalLists) {
      if (message.payload.cwd === cwd) this.#options.answer({ ...message, payload: { ...message.payload, requestId } });
    }
  }

  /** Runs before anyone sees the message. */
  normalize(message: SessionOutboundMessage): SessionOutboundMessage {
    return this.#workspaces ? placeAgents(message) : message;
  }

  prepareRequest(message: SessionInboundMessage): PreparedRequest {
    switch (message.type) {
      case "fetch_workspaces_request":
        return this.#workspaces ? askForAgents(message, this.#workspaces) : unprepared(message);
      case "subscribe_terminals_request": {
        const { requestId = "", cwd } = message;
        this.#terminalLists.set(requestId, cwd);
        return { ...unprepared(message), finish: () => void this.#terminalLists.delete(requestId) };
      }
      case "workspace.label.list.request":
        return unprepared({ ...message, subscribe: message.subscribe ?? { subscriptionId: newLegacyId() } });
      case "checkout.diff.get.request": {
        const subscriptionId = newLegacyId();
        return {
          message: { ...message, type: "subscribe_checkout_diff_request", subscriptionId },
          receive: (received) =>
            received.type === "subscribe_checkout_diff_response"
              ? { ...received, type: "checkout.diff.get.response" }
              : received,
          finish: () => this.#options.tell({ type: "unsubscribe_checkout_diff_request", subscriptionId }),
        };
      }
      default:
        return unprepared(message);
    }
  }

  /** The form that the daemon understands; nothing when it sends to everyone anyway. */
  #requestOf({ id, query }: LegacyInterest): OutgoingRequest | undefined {
    const { info, browserHost } = this.#options;
    switch (query.type) {
      case "fetch_agents_request":
      case "fetch_workspaces_request":
      case "workspace.label.list.request":
        return { ...query, subscribe: { subscriptionId: id } };
      case "fs.file.subscribe.request":
      case "subscribe_checkout_diff_request":
        return { ...query, subscriptionId: id };
      // These have one subscription for all: each request says everything that is still wanted.
      case "agent.timeline.set_subscription.request":
        if (!hostSupportsFeature(info, "selectiveAgentTimeline")) return undefined;
        return { ...query, agentIds: union(this.#queries(query.type).map(({ agentIds }) => agentIds)) };
      case "session.events.set_subscription.request": {
        if (!hostSupportsFeature(info, "explicitEventSubscriptions")) return undefined;
        const events = union(this.#queries(query.type).map((other) => other.events));
        return { ...query, events: events.filter((event) => LEGACY_EVENTS.has(event)) };
      }
      case "browser.host.register.request":
        if (matchesBrowserRegistration(browserHost, query)) return undefined;
        throw new Error("This daemon requires browser_host registration in the client's hello capabilities");
      default:
        return query;
    }
  }

  #queries<Type extends OutgoingRequest["type"]>(type: Type): Query<Type>[] {
    const queries = [...this.#interests.values()].map(({ query }) => query);
    return queries.filter((query): query is Query<Type> => query.type === type);
  }
}

function newLegacyId(): string {
  return `legacy:${newId()}`;
}

function union<Value extends string>(lists: Value[][]): Value[] {
  return [...new Set(lists.flat())].toSorted();
}

function addressTo(subscriptionId: string, message: SessionOutboundMessage): SessionOutboundMessage {
  const copy =
    "payload" in message
      ? { ...message, payload: { ...message.payload, subscriptionId } }
      : { ...message, subscriptionId };
  return copy as SessionOutboundMessage; // The compiler can't see that the payload still belongs to the type.
}

/** The registration can ask for no more than the hello has announced. */
function matchesBrowserRegistration(
  announced: ClientCapabilities["browser_host"],
  { hostKind, supportedCommands }: Query<"browser.host.register.request">,
): boolean {
  return (
    announced?.hostKind === hostKind && supportedCommands.every((name) => announced.supportedCommands.includes(name))
  );
}

/** Asks a daemon without workspaces for its agents, and reads the workspaces off them. */
function askForAgents(
  { requestId, page, subscribe }: Extract<SessionInboundMessage, { type: "fetch_workspaces_request" }>,
  workspaces: LegacyWorkspaces,
): PreparedRequest {
  const sort = [{ key: "updated_at" as const, direction: "desc" as const }];
  return {
    ...unprepared({ type: "fetch_agents_request", requestId, scope: "active", sort, page, subscribe }),
    receive(received) {
      if (received.type !== "fetch_agents_response") return received;
      const entries = workspaces.read(received.payload.entries, page?.cursor === undefined);
      return { type: "fetch_workspaces_response", payload: { ...received.payload, entries, emptyProjects: [] } };
    },
  };
}
