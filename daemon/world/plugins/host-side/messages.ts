import { z } from "zod";
import { AgentTimelineAppendRequestSchema } from "../../../../src/protocol/timeline-messages.ts";

/** What a plugin's process is started with. */
export interface HostSideStart {
  folder: string;
  /** The file of its code in there. */
  file: string;
  /** The folder of its settings. */
  settings: string;
}

/** What the daemon tells the process. */
export type HostSideOrder =
  | { kind: "call"; id: number; method: string; input: unknown }
  /** Answers one of its requests. */
  | { kind: "answer"; id: number; value?: unknown; error?: string };

/** A workspace as plugins get to know it here. */
export interface HostSideWorkspace {
  id: string;
  name: string;
  directory: string;
}

/** What the plugin wants of the daemon. */
const HostSideRequestSchema = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("list workspaces") }),
  z.object({
    kind: z.literal("write item"),
    agentId: z.string(),
    item: AgentTimelineAppendRequestSchema.shape.item,
  }),
]);
export type HostSideRequest = z.infer<typeof HostSideRequestSchema>;

/** What the process tells the daemon. The plugin's own code could do so too, so nothing is certain. */
export const HostSideReportSchema = z.discriminatedUnion("kind", [
  /** It has read one of the plugin's files. */
  z.object({ kind: z.literal("read"), file: z.string() }),
  z.object({ kind: z.literal("ready") }),
  z.object({ kind: z.literal("failed"), error: z.string() }),
  z.object({ kind: z.literal("answered"), id: z.number(), output: z.unknown().optional() }),
  z.object({ kind: z.literal("refused"), id: z.number(), error: z.string() }),
  z.object({ kind: z.literal("settings"), settingsId: z.string() }),
  z.object({ kind: z.literal("request"), id: z.number(), request: HostSideRequestSchema }),
]);
export type HostSideReport = z.infer<typeof HostSideReportSchema>;
