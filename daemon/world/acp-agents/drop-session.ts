import type { AgentCapabilities, ClientConnection } from "@agentclientprotocol/sdk";

/** For a session with which nobody goes on, as far as its program lets go of any. */
export async function dropSession(
  { agent }: ClientConnection,
  sessionId: string,
  { sessionCapabilities }: AgentCapabilities = {},
): Promise<void> {
  const { delete: canDelete, close: canClose } = sessionCapabilities ?? {};
  const way = canDelete ? "session/delete" : canClose ? "session/close" : undefined;
  if (way) await agent.request(way, { sessionId }).catch(() => {}); // It stays, and is in nobody's way.
}
