import type { AgentCapabilities, McpServer } from "@agentclientprotocol/sdk";
import type { AgentSessionConfig } from "../../../src/protocol/agent-session-config.ts";

const toList = (texts: Record<string, string> = {}) => Object.entries(texts).map(([name, value]) => ({ name, value }));

/** The servers with tools that an agent was given, as far as it can use them, and the names of the others. */
export function describeToolServers(
  servers: AgentSessionConfig["mcpServers"] = {},
  { mcpCapabilities }: AgentCapabilities,
): { usable: McpServer[]; others: string[] } {
  const usable: McpServer[] = [];
  const others: string[] = [];
  for (const [name, server] of Object.entries(servers)) {
    if (server.type === "stdio") {
      usable.push({ name, command: server.command, args: server.args ?? [], env: toList(server.env) });
    } else if (mcpCapabilities?.[server.type]) {
      usable.push({ type: server.type, name, url: server.url, headers: toList(server.headers) });
    } else others.push(name);
  }
  return { usable, others };
}
