/*
 * Gives plugins handles on a daemon's agents. A handle from `ref` keeps an id and the last record
 * known of that agent, and its getters read this record without asking the daemon. Fetches,
 * finished turns, archiving and subscribed updates renew it. Updates arrive through one set of
 * listeners that only `list` with `subscribe` feeds, so a handle's `subscribe` stays silent until
 * such a list is open. Subscriptions opened here belong to the `ApiLifetime` and end with it.
 */
import { Listeners } from "../../base/listeners.ts";
import type { AgentSnapshotPayload } from "../../protocol/agent-records.ts";
import type { DaemonClient } from "../daemon-client.ts";
import type { PayloadOf } from "../message-types.ts";
import { readyOrReleased } from "../operations/ready-or-released.ts";
import type { TimelineEvent } from "../subscriptions/timeline-subscription.ts";
import { toDaemonAgentCreateOptions, type RuvakAgentOptions } from "./agent-options.ts";
import { describeOwned, releaseLater, type ApiLifetime } from "./api-lifetime.ts";

type AgentUpdate = PayloadOf<"agent_update">;
type ListOptions = NonNullable<Parameters<DaemonClient["fetchAgents"]>[0]> & {
  subscribe?: { subscriptionId?: string };
};
type Timeout = { timeoutMs?: number };

const LONGEST_TURN_MS = 600_000;

type AgentTimelineEvent =
  | PayloadOf<"agent_stream">
  | {
      agentId: string;
      subscriptionId?: string | null | undefined;
      event:
        | { type: "subscription_restored" }
        | { type: "error"; error: string }
        | { type: "replacement"; epoch: string };
    };

/**
 * The last return takes whatever type the checks above leave over, so a new kind of
 * `TimelineEvent` needs a branch before it, or it could be reported as a restored subscription.
 */
function toTimelineEvent({ type, payload }: TimelineEvent): AgentTimelineEvent {
  if (type === "agent_stream") return payload;
  const { agentId } = payload;
  if (type === "agent.timeline.error") return { agentId, event: { type: "error", error: payload.error } };
  if (type === "agent.timeline.replacement") return { agentId, event: { type: "replacement", epoch: payload.epoch } };
  return { agentId, subscriptionId: payload.subscriptionId, event: { type: "subscription_restored" } };
}

/** A daemon's agents, for plugins. */
export function createAgentApi(client: DaemonClient, lifetime: ApiLifetime) {
  // Shared by all handles of this API. What a listener throws goes to the log, not to the
  // subscription that brought the update.
  const updates = new Listeners<AgentUpdate>((error) => console.error("A listener to agents failed", error));

  function subscribe(listener: (update: AgentUpdate) => void): () => void {
    // After disposal no update would ever come, so this fails loudly instead of adding a listener
    // that hears nothing.
    lifetime.requireLive();
    return updates.add(listener);
  }

  /** With `subscribe`, everyone who listens to agents hears of the changes that follow. */
  async function list({ subscribe: wanted, ...options }: ListOptions = {}) {
    // A plain list opens nothing that has to be released, so it does not ask whether the API is
    // still live.
    if (!wanted) return client.fetchAgents(options);
    if (wanted.subscriptionId !== undefined) throw new Error("Subscription IDs are assigned by the host");
    const subscription = describeOwned(lifetime.own(() => client.observeAgents(options)));
    // Attached before the wait below, so that changes which follow closely on the first page reach
    // the listeners. The page itself goes to the caller and is not turned into updates.
    subscription.subscribe({
      snapshot() {},
      update(message) {
        if (message.type === "agent_update") updates.call(message.payload);
      },
    });
    return { ...(await readyOrReleased(subscription)), subscription };
  }

  /** An agent by its id, or with the record that is known of it. */
  function ref(agent: string | AgentSnapshotPayload) {
    const id = typeof agent === "string" ? agent : agent.id;
    // Each call of `ref` has its own `known`: two handles on one agent do not renew each other.
    let known = typeof agent === "string" ? null : agent;

    async function waitForFinish(timeoutMs = LONGEST_TURN_MS) {
      const { status, final, error, lastMessage } = await client.waitForFinish(id, timeoutMs);
      // Without a `final` record, as may be the case after a timeout, the earlier one stays.
      if (final) known = final;
      return { status, final, error, lastMessage };
    }
    return {
      id,
      /** The record that is known; null until there is one. */
      current: () => known,
      async refresh(requestId?: string) {
        const result = await client.fetchAgent({ agentId: id, ...(requestId !== undefined && { requestId }) });
        // An agent that the daemon does not find clears the record, and the getters give null from
        // then on.
        known = result?.agent ?? null;
        return result;
      },
      subscribe: (listener: (update: AgentUpdate) => void) =>
        subscribe((update) => {
          // Updates for all agents pass here. Only an upsert carries a record; other kinds name
          // the agent by `agentId`.
          if ((update.kind === "upsert" ? update.agent.id : update.agentId) !== id) return;
          // Set before the listener is called, so that a listener which reads `agent.status` sees
          // the new state.
          if (update.kind === "upsert") known = update.agent;
          listener(update);
        }),

      async send(text: string, options?: Parameters<DaemonClient["sendAgentMessage"]>[2]): Promise<void> {
        await client.sendAgentMessage(id, text, options);
      },
      /** Sends a message, and waits until the agent has done with it or needs a person. */
      async run(
        text: string,
        { timeoutMs, ...options }: Timeout & Parameters<DaemonClient["sendAgentMessage"]>[2] = {},
      ) {
        // The time limit starts only after the message was accepted. An undefined `timeoutMs`
        // falls back to the ten minutes that `waitForFinish` has as its default.
        await client.sendAgentMessage(id, text, options);
        return waitForFinish(timeoutMs);
      },
      waitForFinish,
      respondToPermission: ({
        requestId,
        response,
      }: {
        requestId: string;
        response: Parameters<DaemonClient["respondToPermission"]>[2];
      }) => client.respondToPermission(id, requestId, response),
      // The id is spread last, so the options cannot point the call at another agent.
      commands: (options?: Omit<Exclude<Parameters<DaemonClient["listCommands"]>[0], string>, "agentId">) =>
        client.listCommands({ ...options, agentId: id }),

      async archive() {
        const { archivedAt } = await client.archiveAgent(id);
        // A copy, because `current()` may have handed the old record to a plugin. Without a record
        // there is nothing to extend, and the `archivedAt` getter stays null.
        if (known) known = { ...known, archivedAt };
        return { archivedAt };
      },
      detach: () => client.detachAgent(id),

      timeline: {
        append: (item: Parameters<DaemonClient["appendAgentTimelineItem"]>[1]) =>
          client.appendAgentTimelineItem(id, item),
        async refetch(options?: Parameters<DaemonClient["fetchAgentTimeline"]>[1]) {
          const page = await client.fetchAgentTimeline(id, options);
          if (page.agent) known = page.agent;
          return page;
        },
        /** Call what it gives to end it. */
        subscribe(listener: (event: AgentTimelineEvent) => void) {
          const { subscription, release } = lifetime.own(() =>
            client.subscribeAgentTimeline(id, (event) => listener(toTimelineEvent(event))),
          );
          // Calling `stop` does not wait and logs a failure; `release` is there for those who want
          // to await the end.
          const stop = Object.assign(releaseLater(release), {
            ready: subscription.ready,
            release,
            subscriptionId: undefined as string | undefined,
          });
          // `Object.assign` would copy the ID's value once. The getter reads it anew each time,
          // since the ID may be assigned only after this returns.
          return Object.defineProperty(stop, "subscriptionId", { get: () => subscription.subscriptionId });
        },
      },

      // Null as long as no record is known.
      get workspaceId() {
        return known?.workspaceId ?? null;
      },
      get cwd() {
        return known?.cwd ?? null;
      },
      get status() {
        return known?.status ?? null;
      },
      get capabilities() {
        return known?.capabilities ?? null;
      },
      get availableModes() {
        return known?.availableModes ?? null;
      },
      get pendingPermissions() {
        return known?.pendingPermissions ?? null;
      },
      get activeTurn() {
        return known?.activeTurn ?? null;
      },
      get lastUsage() {
        return known?.lastUsage ?? null;
      },
      get lastError() {
        return known?.lastError ?? null;
      },
      get features() {
        return known?.features ?? null;
      },
      get runtimeInfo() {
        return known?.runtimeInfo ?? null;
      },
      // Null means either that no record is known or that the record has no such value;
      // `current()` tells the two apart.
      get archivedAt() {
        return known?.archivedAt ?? null;
      },
    };
  }

  return {
    list,
    ref,
    subscribe,
    // Because the function is async, a malformed `config.provider` rejects the promise instead of
    // throwing at the caller.
    create: async (options: RuvakAgentOptions) => ref(await client.createAgent(toDaemonAgentCreateOptions(options))),
  };
}
