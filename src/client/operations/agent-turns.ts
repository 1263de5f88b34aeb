import { newId } from "../../base/random.ts";
import type { AgentRewindMode } from "../../protocol/agent-messages.ts";
import type { AgentPermissionResponse } from "../../protocol/agent-permissions.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import { createAsk, granted } from "./ask.ts";

const PERMISSION_TIMEOUT_MS = 15_000;
/** For the daemon's own word that the time is up. */
const GRACE_MS = 5000;

/** Talking with an agent, and answering it. */
export function agentTurnOperations({ requests }: ClientCore) {
  const ask = createAsk(requests);

  /**
   * The message gets an id, by which the timeline shows it again. The answer may take as long as the connection lasts:
   * a daemon that first has to wake the agent has not lost the message.
   */
  async function sendAgentMessage(
    agentId: string,
    text: string,
    { messageId = newId(), ...options }: FieldsOf<"send_agent_message_request", "agentId" | "text"> = {},
  ): Promise<void> {
    const message = { ...options, agentId, text, messageId: messageId || undefined };
    const answer = await ask({ type: "send_agent_message_request", ...message }, undefined, 0);
    granted(answer, "sendAgentMessage rejected");
  }

  return {
    sendAgentMessage,
    sendMessage: sendAgentMessage,

    /** Back to before one of the user's messages. */
    async rewindAgent(agentId: string, messageId: string, mode: AgentRewindMode) {
      return granted(await ask({ type: "agent.rewind.request", agentId, messageId, mode }), "Agent rewind failed");
    },

    /** Until the agent's turn ends or it needs the user. Without a time to wait, for as long as the connection lasts. */
    async waitForFinish(agentId: string, timeoutMs = 60_000) {
      const hasLimit = timeoutMs > 0 && Number.isFinite(timeoutMs);
      const request = {
        type: "wait_for_finish_request" as const,
        agentId,
        timeoutMs: hasLimit ? timeoutMs : undefined,
      };
      const answer = await ask(request, undefined, hasLimit ? timeoutMs + GRACE_MS : 0);
      const { status, final, error, lastMessage } = answer;
      return { status, final, error, lastMessage };
    },

    /** `requestId` is the id of the permission request. */
    respondToPermission(agentId: string, requestId: string, response: AgentPermissionResponse): void {
      requests.sendSessionMessage({ type: "agent_permission_response", agentId, requestId, response });
    },
    /** The same, and waits until the daemon has told everyone. */
    respondToPermissionAndWait: async (
      agentId: string,
      requestId: string,
      response: AgentPermissionResponse,
      timeout = PERMISSION_TIMEOUT_MS,
    ) =>
      requests.sendCorrelatedSessionRequest({
        requestId,
        timeout,
        message: { type: "agent_permission_response", agentId, response },
        responseType: "agent_permission_resolved",
        selectPayload: (resolved) => (resolved.agentId === agentId ? resolved : null),
      }),

    async clearAgentAttention(agentId: string | string[]): Promise<void> {
      const message = { type: "clear_agent_attention" as const, agentId };
      await requests.sendCorrelatedSessionRequest({ message, responseType: "clear_agent_attention_response" });
    },
  };
}
