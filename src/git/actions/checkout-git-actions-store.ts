import type { QueryClient } from "@tanstack/query-core";
import { createStore } from "zustand/vanilla";
import { queryClient as appQueryClient } from "@/base/query-client";
import type { DaemonClient } from "@/client/daemon-client";
import { i18n } from "@/i18n/i18n";
import { saveModifiedPanels } from "@/panels/panes/panel-instance-attributes";
import type { ShownCheckout } from "@/protocol/checkout-records";
import type { MergeMethod } from "@/protocol/pull-request-messages";
import { hostSupportsFeature } from "@/protocol/server-info";
import { invalidateCheckoutGitQueriesForClient } from "@/replica/server-data/invalidate-checkout";
import { requireClient } from "@/session/require-client";
import { sessionStore } from "@/session/session-store";

export type CheckoutGitActionStatus = "idle" | "pending" | "success";

export type CheckoutGitActionId =
  | "commit"
  | "pull"
  | "push"
  | "refresh"
  | "pull-and-push"
  | "create-pr"
  | `merge-pr-${MergeMethod}`
  | `enable-pr-auto-merge-${MergeMethod}`
  | "disable-pr-auto-merge"
  | "merge-branch"
  | "merge-from-base"
  | "discard-changes";

interface Checkout {
  serverId: string;
  cwd: string;
  /** What the person sees there as they press. */
  shown?: ShownCheckout | undefined;
}
interface CheckoutAction extends Checkout {
  actionId: CheckoutGitActionId;
}

/** Resolves once the action has worked and everything that shows the checkout is up to date; fails with its reason. */
type Action<Input = object> = (checkout: Checkout & Input) => Promise<void>;

interface CheckoutGitActionsState {
  /** How each action goes; those that are idle are missing. */
  statuses: ReadonlyMap<string, CheckoutGitActionStatus>;
  getStatus: (action: CheckoutAction) => CheckoutGitActionStatus;
  /** The host finds a message for it. */
  commit: Action;
  pull: Action;
  push: Action;
  /** Pushes only if the pull has worked. */
  pullAndPush: Action;
  /** Has the host ask the remote and the forge anew. */
  refresh: Action;
  createPr: Action;
  mergePr: Action<{ method: MergeMethod }>;
  enablePrAutoMerge: Action<{ method: MergeMethod }>;
  disablePrAutoMerge: Action;
  /** Merges the branch into the base, here on the host. */
  mergeBranch: Action<{ baseRef: string }>;
  mergeFromBase: Action<{ baseRef: string }>;
  /** `contentIds` are those that were shown: nothing else is discarded. */
  discardChanges: Action<{ paths: readonly string[]; contentIds?: Record<string, string> }>;
}

interface Run {
  /** What the action is about, where the same action can be about several things. */
  subject: string;
  outcome: Promise<void>;
}

const SUCCESS_MS = 1000;

const keyOf = ({ serverId, cwd, actionId }: CheckoutAction) => `${serverId}::${cwd}::${actionId}`;

const readServerInfo = ({ serverId }: Checkout) => sessionStore.getState().sessions.get(serverId)?.serverInfo;

/** What people do to a checkout, and how it goes: all buttons for the same show the same. */
export function createCheckoutGitActionsStore(queryClient: QueryClient) {
  return createStore<CheckoutGitActionsState>()((set, get) => {
    const runs = new Map<string, readonly Run[]>();
    const timers = new Map<string, ReturnType<typeof setTimeout>>();

    function setStatus(key: string, status: CheckoutGitActionStatus): void {
      clearTimeout(timers.get(key));
      timers.delete(key);
      const statuses = new Map(get().statuses);
      if (status === "idle") statuses.delete(key);
      else statuses.set(key, status);
      set({ statuses });
      if (status === "success") timers.set(key, setTimeout(setStatus, SUCCESS_MS, key, "idle"));
    }

    /**
     * A call for what is under way gets the outcome of that. The same action about something else has its turn
     * afterwards.
     */
    function run(action: CheckoutAction, act: () => Promise<void>, subject = ""): Promise<void> {
      const key = keyOf(action);
      const earlier = runs.get(key) ?? [];
      const same = earlier.find((other) => other.subject === subject);
      if (same) return same.outcome;
      if (earlier.length === 0) setStatus(key, "pending");

      async function perform(): Promise<void> {
        let status: CheckoutGitActionStatus = "idle";
        await earlier.at(-1)?.outcome.catch(() => {}); // Its own caller gets the error.
        try {
          await act();
          await invalidateCheckoutGitQueriesForClient(queryClient, action);
          status = "success";
        } finally {
          const left = runs.get(key)!.filter(({ outcome }) => outcome !== current.outcome);
          if (left.length > 0) runs.set(key, left);
          else {
            runs.delete(key);
            setStatus(key, status);
          }
        }
      }
      const current: Run = { subject, outcome: perform() };
      runs.set(key, [...earlier, current]);
      return current.outcome;
    }

    /** The client is looked up only when its turn comes: the host may have come back with another one. */
    function ask(
      action: CheckoutAction,
      send: (client: DaemonClient) => Promise<{ error: { message: string } | null }>,
      subject?: string,
    ): Promise<void> {
      const act = async () => {
        const { error } = await send(requireClient(action.serverId));
        if (error) throw new Error(error.message);
      };
      return run(action, act, subject);
    }

    /**
     * For actions that the forge carries out. When it refuses, something may have changed there that is not known
     * here, such as a merge by someone else: so its state is fetched again.
     */
    async function askForge(action: CheckoutAction, send: Parameters<typeof ask>[1]): Promise<void> {
      try {
        await ask(action, send);
      } catch (error) {
        const refreshed = hostSupportsFeature(readServerInfo(action), "checkoutRefresh")
          ? get().refresh(action)
          : invalidateCheckoutGitQueriesForClient(queryClient, action);
        refreshed.catch((reason: unknown) => console.warn("[GitActions] The forge could not be asked again", reason));
        throw error;
      }
    }

    async function setAutoMerge(action: CheckoutAction, method?: MergeMethod): Promise<void> {
      const serverInfo = readServerInfo(action);
      const isForAnyForge = hostSupportsFeature(serverInfo, "checkoutForgeSetAutoMerge");
      if (!isForAnyForge && !hostSupportsFeature(serverInfo, "checkoutGithubSetAutoMerge")) {
        throw new Error("Update the host to use auto-merge actions.");
      }
      const change = { enabled: method !== undefined, ...(method && { method }), shown: action.shown };
      await askForge(action, (client) =>
        isForAnyForge
          ? client.checkoutForgeSetAutoMerge(action.cwd, change)
          : client.checkoutGithubSetAutoMerge(action.cwd, change),
      );
    }

    return {
      statuses: new Map(),
      getStatus: (action) => get().statuses.get(keyOf(action)) ?? "idle",
      commit: ({ serverId, cwd, shown }) =>
        ask({ serverId, cwd, actionId: "commit" }, async () => {
          await saveModifiedPanels(serverId);
          return requireClient(serverId).checkoutCommit(cwd, { addAll: true, shown });
        }),
      pull: ({ serverId, cwd, shown }) =>
        ask({ serverId, cwd, actionId: "pull" }, (client) => client.checkoutPull(cwd, undefined, shown)),
      push: ({ serverId, cwd, shown }) =>
        ask({ serverId, cwd, actionId: "push" }, (client) => client.checkoutPush(cwd, undefined, shown)),
      pullAndPush: ({ serverId, cwd, shown }) =>
        ask({ serverId, cwd, actionId: "pull-and-push" }, async (client) => {
          const pulled = await client.checkoutPull(cwd, undefined, shown);
          return pulled.error ? pulled : client.checkoutPush(cwd, undefined, shown);
        }),
      refresh: ({ serverId, cwd }) =>
        ask({ serverId, cwd, actionId: "refresh" }, (client) => client.checkoutRefresh(cwd)),
      createPr: ({ serverId, cwd, shown }) =>
        askForge({ serverId, cwd, actionId: "create-pr" }, (client) => client.checkoutPrCreate(cwd, { shown })),
      mergePr: ({ serverId, cwd, shown, method }) =>
        askForge({ serverId, cwd, actionId: `merge-pr-${method}` }, (client) =>
          client.checkoutPrMerge(cwd, { method, shown }),
        ),
      enablePrAutoMerge: ({ method, ...checkout }) =>
        setAutoMerge({ ...checkout, actionId: `enable-pr-auto-merge-${method}` }, method),
      disablePrAutoMerge: (checkout) => setAutoMerge({ ...checkout, actionId: "disable-pr-auto-merge" }),
      mergeBranch: ({ serverId, cwd, shown, baseRef }) =>
        ask({ serverId, cwd, actionId: "merge-branch" }, (client) =>
          client.checkoutMerge(cwd, { shown, baseRef, strategy: "merge", requireCleanTarget: true }),
        ),
      mergeFromBase: ({ serverId, cwd, shown, baseRef }) =>
        ask({ serverId, cwd, actionId: "merge-from-base" }, (client) =>
          client.checkoutMergeFromBase(cwd, { shown, baseRef, requireCleanTarget: true }),
        ),
      discardChanges: ({ serverId, cwd, paths, contentIds }) =>
        ask(
          { serverId, cwd, actionId: "discard-changes" },
          async (client) => {
            const { success, error } = await client.checkoutDiscardChanges(cwd, {
              paths: [...paths],
              contentIds,
            });
            if (success) return { error: null };
            return { error: error ?? { message: i18n.t("workspace.fileActions.confirmRevert.failed") } };
          },
          JSON.stringify(paths.toSorted()),
        ),
    };
  });
}

/** The instance that the app uses. */
export const checkoutGitActionsStore = createCheckoutGitActionsStore(appQueryClient);
