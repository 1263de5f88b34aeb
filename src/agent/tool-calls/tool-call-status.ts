import type { AgentToolCallData } from "@/session/timeline/stream-item";

/** "executing" is a thought that still grows: thoughts are drawn as calls of a tool. */
export type ToolCallStatus = AgentToolCallData["status"] | "executing";

export function isToolCallRunning(status: ToolCallStatus): boolean {
  return status === "running" || status === "executing";
}
