import type { AgentCapabilities, ClientConnection } from "@agentclientprotocol/sdk";

// For sessions with which nobody goes on: they are to leave nothing on the disk.

/** An option of Claude's. All others ignore it. */
export const unkeptByClaude = { persistSession: false };
/** In the program's environment, where only OpenCode looks for it. */
export const unkeptByOpenCode = { OPENCODE_DB: ":memory:" };

/** To be called at its end. Its program lets go of it, if it does so with any. */
export async function dropSession(
  { agent }: ClientConnection,
  sessionId: string,
  { sessionCapabilities }: AgentCapabilities = {},
): Promise<void> {
  const { delete: canDelete, close: canClose } = sessionCapabilities ?? {};
  const way = canDelete ? "session/delete" : canClose ? "session/close" : undefined;
  if (way) await agent.request(way, { sessionId }).catch(() => {}); // It stays, and is in nobody's way.
}
