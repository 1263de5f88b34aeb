import { z } from "zod";

// Every session message is an object with a literal `type`, by which the unions choose their member.
// The builders spell out the shapes that most messages share; whatever differs is written as a plain `z.object`.

/** Client to daemon: `{ type, requestId, ...fields }`. */
export function request<const Type extends string, Fields extends z.ZodRawShape = {}>(
  type: Type,
  fields = {} as Fields,
) {
  return z.object({ type: z.literal(type), requestId: z.string(), ...fields });
}

/** Daemon to client: `{ type, payload: { requestId, ...fields } }`. */
export function response<const Type extends string, Fields extends z.ZodRawShape = {}>(
  type: Type,
  fields = {} as Fields,
) {
  return push(type, { requestId: z.string(), ...fields });
}

/** `{ type, payload: { ...fields } }`, for pushes and for whatever else carries its fields in a payload. */
export function push<const Type extends string, Fields extends z.ZodRawShape>(type: Type, fields: Fields) {
  return envelope(type, z.object(fields));
}

/** `{ type, payload }` around a payload that is a record of its own (a union, an open or strict record). */
export function envelope<const Type extends string, Payload extends z.ZodType>(type: Type, payload: Payload) {
  return z.object({ type: z.literal(type), payload });
}
