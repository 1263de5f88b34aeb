import type { Stream } from "@agentclientprotocol/sdk";
import { z } from "zod";
import { isRecord } from "../../../src/base/is-record.ts";

const ModelsSchema = z.object({
  availableModels: z.array(
    z.object({ modelId: z.string(), name: z.string(), description: z.string().nullish().catch(null) }),
  ),
  currentModelId: z.string(),
});
/** How some agents tell of their models, apart from all other options. */
export type SessionModels = z.infer<typeof ModelsSchema>;

/**
 * Older programs list their models in an answer's `models`, which the protocol's library no longer knows and drops. So
 * they are moved into `_meta`, which it leaves alone.
 */
export function keepModels(stream: Stream): Stream {
  type Message = typeof stream.readable extends ReadableStream<infer Each> ? Each : never;
  const keeper = new TransformStream<Message, Message>({
    transform(message, controller) {
      const result = "result" in message ? message.result : undefined;
      const models = isRecord(result) && "models" in result ? result["models"] : undefined;
      if (!isRecord(result) || !models) return controller.enqueue(message);
      const left = { ...(isRecord(result["_meta"]) && result["_meta"]), models };
      return controller.enqueue({ ...message, result: { ...result, _meta: left } });
    },
  });
  return { writable: stream.writable, readable: stream.readable.pipeThrough(keeper) };
}

export function readModels({ _meta }: { _meta?: Record<string, unknown> | null }): SessionModels | undefined {
  return ModelsSchema.safeParse(_meta?.["models"]).data;
}
