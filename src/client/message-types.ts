import type { z } from "zod";
import type { SessionInboundMessageSchema, SessionOutboundMessage } from "../protocol/session-messages.ts";

/** A message to the daemon as it is written down: what has a default may be left out, and undefined is not sent. */
export type OutgoingMessage = z.input<typeof SessionInboundMessageSchema>;

type WithoutRequestId<Message> = Message extends { requestId?: unknown } ? Omit<Message, "requestId"> : never;
export type OutgoingRequest = WithoutRequestId<OutgoingMessage>;

export type MessageType = SessionOutboundMessage["type"];
export type MessageOf<Type extends MessageType> = Extract<SessionOutboundMessage, { type: Type }>;
export type PayloadOf<Type extends MessageType> = Extract<MessageOf<Type>, { payload: unknown }>["payload"];

/** The messages that can answer a request, since they name it. */
export type ResponseType = Extract<SessionOutboundMessage, { payload: { requestId?: unknown } }>["type"];

type Answer<Type extends string> = Type extends `${infer Name}request` ? `${Name}response` : `${Type}/response`;

type RequestType = OutgoingRequest["type"];
/** The requests whose answer is named after them: "x.response", "x_response", or "x/y/response" for "x/y". */
export type AnsweredType = { [Type in RequestType]: Answer<Type> extends ResponseType ? Type : never }[RequestType];
export type AnswerTo<Type extends AnsweredType> = Extract<Answer<Type>, ResponseType>;

type Requests = { [Request in OutgoingRequest as Request["type"]]: Request };
/** A request as it is written down, without its id. */
export type RequestOf<Type extends RequestType> = Requests[Type];
/** What a request says besides its type, and besides the fields that its operation takes on their own. */
export type FieldsOf<Type extends RequestType, Taken extends string = never> = Omit<RequestOf<Type>, "type" | Taken>;
