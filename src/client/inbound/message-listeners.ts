import { Listeners } from "../../base/listeners.ts";
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import type { MessageOf, MessageType, PayloadOf } from "../message-types.ts";
import { toEvent, type DaemonClientEvent } from "./client-events.ts";

type EventListener = (event: DaemonClientEvent) => void;

export type AgentAttention = Omit<PayloadOf<"agent_attention_required">, "subscriptionId">;

/** Listeners to what the daemon sends, whether it was asked for or not. Each method gives back what undoes it. */
export class MessageListeners {
  readonly #failed: (error: unknown) => void;
  readonly #everyMessage: Listeners<SessionOutboundMessage>;
  readonly #events: Listeners<DaemonClientEvent>;
  readonly #byType = new Map<MessageType, Listeners<SessionOutboundMessage>>();

  /** `failed` hears what a listener throws. */
  constructor(failed: (error: unknown) => void) {
    this.#failed = failed;
    this.#everyMessage = new Listeners(failed);
    this.#events = new Listeners(failed);
  }

  subscribeRawMessages(listener: (message: SessionOutboundMessage) => void): () => void {
    return this.#everyMessage.add(listener);
  }

  subscribe(listener: EventListener): () => void {
    return this.#events.add(listener);
  }

  /** Hears the messages of one type; without a type, the same as `subscribe`. */
  on<Type extends MessageType>(type: Type, handler: (message: MessageOf<Type>) => void): () => void;
  on(listener: EventListener): () => void;
  on(typeOrListener: MessageType | EventListener, handler?: (message: never) => void): () => void {
    if (typeof typeOrListener === "function") return this.subscribe(typeOrListener);
    const type = typeOrListener;
    const handlers = this.#byType.get(type) ?? new Listeners<SessionOutboundMessage>(this.#failed);
    this.#byType.set(type, handlers);
    // It is only called with messages of its type.
    const remove = handlers.add(handler as (message: SessionOutboundMessage) => void);
    return () => {
      remove();
      if (handlers.size === 0 && this.#byType.get(type) === handlers) this.#byType.delete(type);
    };
  }

  /** An agent needs the user, whether the daemon says so in the agent's stream or by itself. */
  onAgentAttentionRequired(callback: (attention: AgentAttention) => void): () => void {
    const removers = [
      this.on("agent_attention_required", ({ payload }) => callback(payload)),
      this.on("agent_stream", ({ payload }) => {
        const attention = readAttention(payload);
        if (attention) callback(attention);
      }),
    ];
    return () => {
      for (const remove of removers) remove();
    };
  }

  protected tell(message: SessionOutboundMessage): void {
    this.#everyMessage.call(message);
    this.#byType.get(message.type)?.call(message);
    const event = this.#events.size > 0 ? toEvent(message) : undefined;
    if (event) this.#events.call(event);
  }
}

/** The call for attention in an agent's stream, if this event is one. */
export function readAttention({ agentId, event }: PayloadOf<"agent_stream">): AgentAttention | undefined {
  if (event.type !== "attention_required") return undefined;
  const { reason, timestamp, shouldNotify, notification } = event;
  return { agentId, reason, timestamp, shouldNotify, ...(notification && { notification }) };
}
