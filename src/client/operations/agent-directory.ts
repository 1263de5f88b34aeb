import { createDeferred } from "../../base/deferred.ts";
import type { AgentSnapshotPayload } from "../../protocol/agent-records.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf, PayloadOf } from "../message-types.ts";
import type { RequestOptions } from "../requests/requests.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";
import type { ObservedSubscription } from "../subscriptions/observed-subscription.ts";
import { readAgentTarget, type AgentTarget } from "./agent-target.ts";
import { createAsk } from "./ask.ts";
import { fetchSubscribed } from "./fetch-subscribed.ts";
import { unlessFailed } from "./payload-error.ts";
import { withoutEmpty } from "./without-empty.ts";

type Page = PayloadOf<"fetch_agents_response">;
type Query = FieldsOf<"fetch_agents_request", "subscribe"> & ObserveOptions;
type Subscribe = NonNullable<FieldsOf<"fetch_agents_request">["subscribe"]>;
type Id = Pick<RequestOptions, "requestId">;

const POLL_INTERVAL_MS = 250;

/** Finding agents, and waiting for one. */
export function agentDirectoryOperations({ messages, requests, subscriptions }: ClientCore) {
  const ask = createAsk(requests);

  /** Follows a list: a page of it first, and then every change. */
  function observeAgents({ requestId, timeout, signal, ...query }: Query = {}) {
    const request = { type: "fetch_agents_request" as const, ...query, subscribe: {} };
    return subscriptions.observe("fetch_agents_response", request, { requestId, timeout, signal });
  }

  /** One page. With `subscribe` the changes that follow arrive through the answer's subscription. */
  function fetchAgents(
    options: Query & { subscribe: Subscribe },
  ): Promise<Page & { subscription: ObservedSubscription<Page> }>;
  function fetchAgents(options?: Query): Promise<Page>;
  async function fetchAgents({ subscribe, ...options }: Query & { subscribe?: Subscribe } = {}): Promise<Page> {
    if (subscribe) return fetchSubscribed(subscribe, () => observeAgents(options));
    const { requestId, timeout, signal: _signal, ...query } = options;
    return ask({ type: "fetch_agents_request", ...query }, requestId, timeout);
  }

  /** Null when the daemon knows no such agent. */
  async function fetchAgent(...target: AgentTarget<RequestOptions>) {
    const { agentId, requestId, timeout } = readAgentTarget(target);
    const { agent, project } = unlessFailed(await ask({ type: "fetch_agent_request", agentId }, requestId, timeout));
    return agent && { agent, project: project ?? null };
  }

  return {
    observeAgents,
    fetchAgents,
    fetchAgent,

    /** Also the agents that are closed. */
    fetchAgentHistory: async ({ requestId, ...query }: Id & FieldsOf<"fetch_agent_history_request"> = {}) =>
      ask({ type: "fetch_agent_history_request", ...withoutEmpty(query) }, requestId),

    /** Conversations that the providers hold themselves, to be imported. */
    async fetchRecentProviderSessions({
      requestId,
      query,
      ...rest
    }: Id & FieldsOf<"fetch_recent_provider_sessions_request"> = {}) {
      return ask({ type: "fetch_recent_provider_sessions_request", query, ...withoutEmpty(rest) }, requestId);
    },

    /** The agent as soon as it satisfies `predicate`: the daemon's updates tell, or without a subscription it is asked. */
    async waitForAgentUpsert(
      agentId: string,
      predicate: (agent: AgentSnapshotPayload) => boolean,
      timeoutMs = 60_000,
    ): Promise<AgentSnapshotPayload> {
      const deadline = Date.now() + timeoutMs;
      const remaining = () => Math.max(1, deadline - Date.now());
      const timedOut = new Error(`Timed out waiting for agent ${agentId}`);
      async function find() {
        const found = await fetchAgent(agentId, { timeout: remaining() }).catch(() => null);
        return found && predicate(found.agent) ? found.agent : null;
      }

      const present = await find();
      if (present) return present;
      if (Date.now() >= deadline) throw timedOut;

      const { promise, resolve, reject } = createDeferred<AgentSnapshotPayload>();
      let isPolling = false;
      async function poll() {
        if (isPolling) return;
        isPolling = true;
        try {
          const agent = await find();
          if (agent) resolve(agent);
        } catch (error) {
          reject(error);
        }
        isPolling = false;
      }
      const stopListening = messages.on("agent_update", ({ payload }) => {
        if (payload.kind === "upsert" && payload.agent.id === agentId && predicate(payload.agent)) {
          resolve(payload.agent);
        }
      });
      const polling = setInterval(() => void poll(), POLL_INTERVAL_MS);
      const timer = setTimeout(() => reject(timedOut), remaining());
      void poll();
      try {
        return await promise;
      } finally {
        stopListening();
        clearInterval(polling);
        clearTimeout(timer);
      }
    },
  };
}
