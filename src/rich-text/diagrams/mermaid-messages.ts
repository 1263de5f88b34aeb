import { z } from "zod";

const colorScheme = z.enum(["light", "dark"]);
const revision = z.int();

/** One diagram to draw. The revision rises with every new source of one block. */
export interface MermaidRenderRequest {
  revision: number;
  source: string;
  colorScheme: z.infer<typeof colorScheme>;
}

/** What the page is told. */
export interface MermaidRenderMessage extends MermaidRenderRequest {
  type: "render";
  /** The user may move and zoom the diagram. */
  interactive: boolean;
}

const renderedMessage = z.object({
  type: z.literal("rendered"),
  revision,
  source: z.string(),
  colorScheme,
  height: z.number(),
  width: z.number(),
});

export type MermaidRenderedMessage = z.infer<typeof renderedMessage>;

/** What the page tells. */
const runtimeMessage = z.discriminatedUnion("type", [
  z.object({ type: z.literal("bridgeReady") }),
  z.object({ type: z.literal("renderError"), revision }),
  renderedMessage,
]);

/** Null for anything that the page does not say. */
export function parseMermaidRuntimeMessage(value: unknown): z.infer<typeof runtimeMessage> | null {
  return runtimeMessage.safeParse(value).data ?? null;
}

/** JSON that may stand in a script element: it cannot close it. */
export function serializeMermaidRuntimeRenderMessage(message: MermaidRenderMessage): string {
  return JSON.stringify(message).replace(/<(?=\/script)/gi, "<\\");
}
