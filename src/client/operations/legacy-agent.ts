import type { ClientCore } from "../client-core.ts";
import { resolveAgentConfig, type AgentCreateOptions } from "../creations/creation-options.ts";
import { askForStatus } from "./ask-for-status.ts";
import { withoutEmpty } from "./without-empty.ts";

/** How the creation client has an agent made by a daemon that reports no progress of creations. */
export function legacyAgentOperations({ requests }: ClientCore) {
  return {
    async createLegacyAgent(options: AgentCreateOptions) {
      const { workspaceId, callerAgentId } = options;
      const request = { ...withoutEmpty(options), type: "create_agent_request" as const, workspaceId, callerAgentId };
      const config = resolveAgentConfig(options);
      const created = await askForStatus(requests, { ...request, config }, "agent_created", options.requestId);
      return created.agent;
    },
  };
}
