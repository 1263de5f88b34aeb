/*
 * Builds one object over a daemon client. Plain requests such as listing projects go straight to
 * the client, while event subscriptions are opened through a lifetime that the agent, workspace
 * and provider parts share. Disposing the object disposes that lifetime.
 */
import type { DaemonClient } from "../daemon-client.ts";
import type { PayloadOf } from "../message-types.ts";
import { createAgentApi } from "./agent-api.ts";
import { ApiLifetime, describeOwned, releaseLater } from "./api-lifetime.ts";
import { createProviderApi } from "./provider-api.ts";
import { createWorkspaceApi } from "./workspace-api.ts";

/**
 * What plugins and scripts use to work with one daemon. All that it opens ends with it: when it is disposed, or when the
 * signal says so.
 */
export function createRuvakApi(client: DaemonClient, { signal }: { signal?: AbortSignal } = {}) {
  const lifetime = new ApiLifetime(client, signal);
  const agents = createAgentApi(client, lifetime);

  const observeEvents = (...args: Parameters<DaemonClient["observeEvents"]>) =>
    describeOwned(lifetime.own(() => client.observeEvents(...args)));

  return {
    dispose: () => lifetime.dispose(),
    observeEvents,
    agents,
    ...createWorkspaceApi(client, lifetime, agents),
    providers: createProviderApi(client, lifetime),
    projects: {
      list: (...args: Parameters<DaemonClient["listProjects"]>) => client.listProjects(...args),
      // Goes through `observeEvents`, so the lifetime owns this subscription too, and the returned
      // function can end it sooner.
      subscribe(listener: (update: PayloadOf<"project.update">) => void): () => void {
        const events = observeEvents(["project.update"]);
        events.subscribe({
          // The starting state is passed over: the listener hears changes alone, and `list` gives
          // what is there now.
          snapshot() {},
          update(message) {
            // The check also narrows the message type, so that the payload fits the listener.
            if (message.type === "project.update") listener(message.payload);
          },
        });
        return releaseLater(events.release);
      },
    },
    config: {
      get: (requestId?: string) => client.getDaemonConfig(requestId),
      patch: (...args: Parameters<DaemonClient["patchDaemonConfig"]>) => client.patchDaemonConfig(...args),
    },
  };
}
export type RuvakApi = ReturnType<typeof createRuvakApi>;
