/*
 * Builds the client's workspace calls on two ways out: `ask`, which sends one request and waits
 * for its answer, and `subscriptions.observe`, which keeps a list open. Calls for which a refusal
 * is an error pass their answer through `granted` with a message for that case, while the others
 * hand over the answer or its `state`. `fetchWorkspaces` picks the way by whether `subscribe` is
 * given.
 */
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf, PayloadOf } from "../message-types.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";
import type { ObservedSubscription } from "../subscriptions/observed-subscription.ts";
import { createAsk, granted } from "./ask.ts";
import { fetchSubscribed } from "./fetch-subscribed.ts";

type Page = PayloadOf<"fetch_workspaces_response">;
type Query = FieldsOf<"fetch_workspaces_request", "subscribe">;
type Subscribe = NonNullable<FieldsOf<"fetch_workspaces_request">["subscribe"]>;
type FetchOptions = Query & { requestId?: string };

/**
 * Two and a half minutes, given to `ask` for a restore alone; the other calls here pass no
 * timeout.
 */
const RESTORE_TIMEOUT_MS = 150_000;

export function workspaceOperations({ requests, subscriptions }: ClientCore) {
  const ask = createAsk(requests);

  function observeWorkspaces({ signal, requestId, ...query }: Query & Omit<ObserveOptions, "timeout"> = {}) {
    // `subscribe` comes after the query and is empty, so the request asks for a subscription in
    // any case and carries no ID chosen by the caller.
    const request = { type: "fetch_workspaces_request" as const, ...query, subscribe: {} };
    return subscriptions.observe("fetch_workspaces_response", request, { signal, requestId });
  }

  /** One page. With `subscribe` the changes that follow arrive through the answer's subscription. */
  function fetchWorkspaces(
    options: FetchOptions & { subscribe: Subscribe },
  ): Promise<Page & { subscription: ObservedSubscription<Page> }>;
  // Without `subscribe` the caller is promised a bare page, with no `subscription` to release.
  function fetchWorkspaces(options?: FetchOptions): Promise<Page>;
  async function fetchWorkspaces({
    requestId,
    subscribe,
    ...query
  }: FetchOptions & { subscribe?: Subscribe } = {}): Promise<Page> {
    // The opening is handed over as a function, so that the caller's `subscribe` can be judged
    // first: `{ subscriptionId: "mine" }` is refused with nothing sent.
    if (subscribe) return fetchSubscribed(subscribe, () => observeWorkspaces({ requestId, ...query }));
    return ask({ type: "fetch_workspaces_request", ...query }, requestId);
  }

  return {
    observeWorkspaces,
    fetchWorkspaces,

    // Several ids travel in one request and get one answer, so a refusal is a single error for the
    // whole list.
    async clearWorkspaceAttention(workspaceId: string | string[]): Promise<void> {
      granted(
        await ask({ type: "workspace.clear_attention.request", workspaceId }),
        "Failed to clear workspace attention",
      );
    },
    async markWorkspaceUnread(workspaceId: string, requestId?: string): Promise<void> {
      const answer = await ask({ type: "workspace.mark_unread.request", workspaceId }, requestId);
      granted(answer, "Failed to mark workspace unread");
    },
    /** Gives the title that is now in force. */
    async setWorkspaceTitle(workspaceId: string, title: string | null, requestId?: string) {
      const answer = await ask({ type: "workspace.title.set.request", workspaceId, title }, requestId);
      return { title: granted(answer, "setWorkspaceTitle rejected").title };
    },
    // A boolean goes out and `pinnedAt` comes back. It is read from the host's answer, not made up
    // from the local clock.
    async setWorkspacePinned(workspaceId: string, pinned: boolean, requestId?: string) {
      const answer = await ask({ type: "workspace.pin.set.request", workspaceId, pinned }, requestId);
      return { pinnedAt: granted(answer, "setWorkspacePinned rejected").pinnedAt };
    },
    /** What went wrong is in the answer's `error`. */
    archiveWorkspace: (workspaceId: string, requestId?: string) =>
      ask({ type: "archive_workspace_request", workspaceId }, requestId),

    // Only looks, so the answer does not go through `granted`; the caller judges by `state` before
    // it calls `restoreWorkspace`.
    async inspectWorkspaceRecovery(workspaceId: string, requestId?: string) {
      return (await ask({ type: "workspace.recovery.inspect.request", workspaceId }, requestId)).state;
    },
    async restoreWorkspace(workspaceId: string, requestId?: string): Promise<void> {
      const request = { type: "workspace.recovery.restore.request" as const, workspaceId };
      granted(await ask(request, requestId, RESTORE_TIMEOUT_MS), "Workspace recovery was rejected by the host");
    },

    // What went wrong with a setup or a script is in the answer's `error`.

    fetchWorkspaceSetupStatus: (workspaceId: string, requestId?: string) =>
      ask({ type: "workspace_setup_status_request", workspaceId }, requestId),
    runWorkspaceSetup: (workspaceId: string, requestId?: string) =>
      ask({ type: "workspace.setup.run.request", workspaceId }, requestId),

    /** For hosts that do not manage scripts. */
    startWorkspaceScript: (workspaceId: string, scriptName: string, requestId?: string) =>
      ask({ type: "start_workspace_script_request", workspaceId, scriptName }, requestId),
    // This and the two calls below send `workspace.script` requests, a different family from the
    // message of `startWorkspaceScript`. The two ways to start a script are therefore not
    // interchangeable for a host.
    listWorkspaceScripts: (workspaceId: string, requestId?: string) =>
      ask({ type: "workspace.script.list.request", workspaceId }, requestId),
    startWorkspaceScriptWithStatus: (workspaceId: string, scriptName: string, requestId?: string) =>
      ask({ type: "workspace.script.start.request", workspaceId, scriptName }, requestId),
    stopWorkspaceScript: (workspaceId: string, scriptName: string, requestId?: string) =>
      ask({ type: "workspace.script.stop.request", workspaceId, scriptName }, requestId),
  };
}
