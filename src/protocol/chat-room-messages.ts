import { z } from "zod";
import { request, response } from "./message.ts";

// Rooms in which agents post, read and wait for each other's messages.

const room = z.string();
const error = z.string().nullable();

export const ChatRoomSchema = z.object({
  id: z.string(),
  name: z.string(),
  purpose: z.string().nullable(),
  createdAt: z.string(),
  updatedAt: z.string(),
});

export const ChatRoomDetailSchema = ChatRoomSchema.extend({
  messageCount: z.int().min(0),
  lastMessageAt: z.string().nullable(),
});

export const ChatMessageSchema = z.object({
  id: z.string(),
  roomId: z.string(),
  authorAgentId: z.string(),
  body: z.string(),
  replyToMessageId: z.string().nullable(),
  mentionAgentIds: z.array(z.string()),
  createdAt: z.string(),
});

const roomAnswer = { room: ChatRoomDetailSchema.nullable(), error };

export const ChatCreateRequestSchema = request("chat/create", { name: z.string(), purpose: z.string().optional() });
export const ChatCreateResponseSchema = response("chat/create/response", roomAnswer);

export const ChatListRequestSchema = request("chat/list");
export const ChatListResponseSchema = response("chat/list/response", { rooms: z.array(ChatRoomDetailSchema), error });

export const ChatInspectRequestSchema = request("chat/inspect", { room });
export const ChatInspectResponseSchema = response("chat/inspect/response", roomAnswer);

export const ChatDeleteRequestSchema = request("chat/delete", { room });
export const ChatDeleteResponseSchema = response("chat/delete/response", roomAnswer);

export const ChatPostRequestSchema = request("chat/post", {
  room,
  body: z.string(),
  authorAgentId: z.string().optional(),
  replyToMessageId: z.string().optional(),
});
export const ChatPostResponseSchema = response("chat/post/response", { message: ChatMessageSchema.nullable(), error });

export const ChatReadRequestSchema = request("chat/read", {
  room,
  limit: z.int().min(0).optional(),
  since: z.string().optional(),
  /** Only this author's messages. */
  authorAgentId: z.string().optional(),
});
export const ChatReadResponseSchema = response("chat/read/response", { messages: z.array(ChatMessageSchema), error });

export const ChatWaitRequestSchema = request("chat/wait", {
  room,
  afterMessageId: z.string().optional(),
  timeoutMs: z.int().min(0).optional(),
});
export const ChatWaitResponseSchema = response("chat/wait/response", {
  messages: z.array(ChatMessageSchema),
  timedOut: z.boolean(),
  error,
});

export const chatRoomInboundMessages = [
  ChatCreateRequestSchema,
  ChatListRequestSchema,
  ChatInspectRequestSchema,
  ChatDeleteRequestSchema,
  ChatPostRequestSchema,
  ChatReadRequestSchema,
  ChatWaitRequestSchema,
] as const;

export const chatRoomOutboundMessages = [
  ChatCreateResponseSchema,
  ChatListResponseSchema,
  ChatInspectResponseSchema,
  ChatDeleteResponseSchema,
  ChatPostResponseSchema,
  ChatReadResponseSchema,
  ChatWaitResponseSchema,
] as const;
