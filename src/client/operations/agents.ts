import type { AgentConfigApply } from "../../protocol/agent-messages.ts";
import type { ClientCore } from "../client-core.ts";
import type { CreationClient } from "../creations/creation-client.ts";
import { resolveAgentConfig, type AgentCreateOptions } from "../creations/creation-options.ts";
import type { FieldsOf } from "../message-types.ts";
import { askForStatus } from "./ask-for-status.ts";
import { createAsk, granted } from "./ask.ts";
import { unlessFailed } from "./payload-error.ts";
import { withoutEmpty } from "./without-empty.ts";

/** A conversation that its provider holds; older daemons know it by `provider` and `sessionId`. */
type ImportSource = FieldsOf<"import_agent_request", "provider" | "sessionId" | "providerId" | "providerHandleId"> &
  ({ providerId: string; providerHandleId: string } | { provider: string; sessionId: string });

/** Making, changing and ending agents. */
export function agentOperations({ requests }: ClientCore, creations: CreationClient) {
  const ask = createAsk(requests);

  return {
    /** Makes one agent for one `idempotencyKey`, whatever becomes of the connection meanwhile. */
    async createAgent(options: AgentCreateOptions) {
      const result = await creations.createAgent({ ...options, config: resolveAgentConfig(options) });
      const { agent } = unlessFailed(result);
      if (!agent) throw new Error("Agent creation failed");
      return agent;
    },

    /**
     * The agent that an earlier client asked for under this key, by itself or with its workspace, once it is known what
     * became of it. Makes none: null when the daemon has never heard of it. Fails when the creation did.
     */
    async findCreatedAgent(kind: "agent" | "workspace", idempotencyKey: string) {
      return unlessFailed(await creations.find(kind, idempotencyKey)).agent ?? null;
    },

    /** Takes up a conversation that the daemon has closed. */
    async resumeAgent(
      handle: FieldsOf<"resume_agent_request">["handle"],
      overrides?: FieldsOf<"resume_agent_request">["overrides"],
    ) {
      const request = { type: "resume_agent_request" as const, handle, overrides };
      return (await askForStatus(requests, request, "agent_resumed")).agent;
    },
    async importAgent(source: ImportSource) {
      const { cwd, workspaceId, labels } = source;
      const conversation =
        "providerId" in source
          ? { providerId: source.providerId, providerHandleId: source.providerHandleId }
          : { provider: source.provider, sessionId: source.sessionId };
      const place = withoutEmpty({ cwd, workspaceId, labels });
      const request = { type: "import_agent_request" as const, ...conversation, ...place };
      return (await askForStatus(requests, request, "agent_resumed")).agent;
    },
    /** Has the daemon read the conversation anew. */
    refreshAgent: async (agentId: string, requestId?: string) =>
      askForStatus(requests, { type: "refresh_agent_request", agentId }, "agent_refreshed", requestId),

    async updateAgent(agentId: string, { name, labels }: FieldsOf<"update_agent_request", "agentId">): Promise<void> {
      const answer = await ask({ type: "update_agent_request", agentId, name, ...withoutEmpty({ labels }) });
      granted(answer, "updateAgent rejected");
    },
    /** Separates it from the agent that started it. */
    async detachAgent(agentId: string): Promise<void> {
      granted(await ask({ type: "agent.detach.request", agentId }), "detachAgent rejected");
    },
    /** Stops its turn. With the time of the agent's last message, only while that is the last one. */
    async cancelAgent(agentId: string, lastUserMessageAt?: string | null): Promise<void> {
      unlessFailed(await ask({ type: "cancel_agent_request", agentId, lastUserMessageAt }));
    },
    async archiveAgent(agentId: string) {
      const message = { type: "archive_agent_request" as const, agentId };
      const answer = await requests.sendCorrelatedSessionRequest({ message, responseType: "agent_archived" });
      return { archivedAt: answer.archivedAt };
    },
    async deleteAgent(agentId: string): Promise<void> {
      const message = { type: "delete_agent_request" as const, agentId };
      await requests.sendCorrelatedSessionRequest({ message, responseType: "agent_deleted" });
    },
    /** Archives agents and kills terminals. */
    closeItems: async (items: FieldsOf<"close_items_request">, requestId?: string) =>
      ask({ type: "close_items_request", ...items }, requestId),

    // Settings. What the provider has to say about a change is given back, or null.

    async setAgentMode(agentId: string, modeId: string) {
      const answer = await ask({ type: "set_agent_mode_request", agentId, modeId });
      return granted(answer, "setAgentMode rejected").notice ?? null;
    },
    async setAgentModel(agentId: string, modelId: string | null): Promise<void> {
      granted(await ask({ type: "set_agent_model_request", agentId, modelId }), "setAgentModel rejected");
    },
    async setAgentThinkingOption(agentId: string, thinkingOptionId: string | null) {
      const answer = await ask({ type: "set_agent_thinking_request", agentId, thinkingOptionId });
      return granted(answer, "setAgentThinkingOption rejected").notice ?? null;
    },
    async setAgentFeature(agentId: string, featureId: string, value: unknown) {
      const answer = await ask({ type: "set_agent_feature_request", agentId, featureId, value });
      return granted(answer, "setAgentFeature rejected").notice ?? null;
    },
    async applyAgentConfig(agentId: string, config: AgentConfigApply) {
      const answer = await ask({ type: "agent.config.apply.request", agentId, config });
      return granted(answer, "applyAgentConfig rejected").notice ?? null;
    },
  };
}
