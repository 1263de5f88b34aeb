import type { z } from "zod";
import type { SessionInboundMessageSchema, SessionOutboundMessage } from "../protocol/session-messages.ts";

/** A message to the daemon as it is written down: what has a default may be left out, and undefined is not sent. */
export type OutgoingMessage = z.input<typeof SessionInboundMessageSchema>;

type WithoutRequestId<Message> = Message extends { requestId?: unknown } ? Omit<Message, "requestId"> : never;
export type OutgoingRequest = WithoutRequestId<OutgoingMessage>;

/** A request whose type ends in ".request"; its answer's type ends in ".response". */
export type NamespacedRequest = Extract<OutgoingRequest, { type: `${string}.request` }>;

export type MessageType = SessionOutboundMessage["type"];
export type MessageOf<Type extends MessageType> = Extract<SessionOutboundMessage, { type: Type }>;
export type PayloadOf<Type extends MessageType> = Extract<MessageOf<Type>, { payload: unknown }>["payload"];

/** The messages that can answer a request, since they name it. */
export type ResponseType = Extract<SessionOutboundMessage, { payload: { requestId?: unknown } }>["type"];

type Answer<Type extends string> = Type extends `${infer Name}.request` ? `${Name}.response` : never;
export type AnswerTo<Request extends NamespacedRequest> = Extract<Answer<Request["type"]>, ResponseType>;
