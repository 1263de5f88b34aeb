/*
 * Tells plugins what a daemon's providers offer, and lets them follow changes or wait until
 * nothing is loading. `snapshot` and `follow` both normalize what the host sends, so plugins need
 * not know its short forms. `follow` opens the event subscription under the API's lifetime and
 * delivers whole updates in order; `subscribe` and `waitForReady` are built on it. The remaining
 * calls go to the client, where needed after splitting the provider text or checking a feature.
 */
import { createDeferred } from "../../base/deferred.ts";
import { createSerialQueue } from "../../base/serial-queue.ts";
import type { ProvidersSnapshotPayload } from "../../protocol/provider-messages.ts";
import { normalizeProvidersSnapshotPayload } from "../../protocol/provider-snapshot.ts";
import type { DaemonClient } from "../daemon-client.ts";
import type { PayloadOf } from "../message-types.ts";
import { requireFeature } from "../operations/require-feature.ts";
import { parseProviderModel } from "./agent-options.ts";
import { releaseLater, type ApiLifetime } from "./api-lifetime.ts";

type Update = PayloadOf<"providers_snapshot_update">;
type SnapshotOptions = Parameters<DaemonClient["getProvidersSnapshot"]>[0];
type FeaturesConfig = Omit<Parameters<DaemonClient["listProviderFeatures"]>[0], "provider" | "model"> & {
  /** With the model: "provider/model". */
  provider: string;
};

/**
 * A snapshot without entries counts as not loading, so `waitForReady` resolves on an empty list.
 */
const isLoading = ({ entries }: Pick<Update, "entries">) => entries.some(({ status }) => status === "loading");

/** What a daemon's providers offer, for plugins. */
export function createProviderApi(client: DaemonClient, lifetime: ApiLifetime) {
  const snapshot = async (options?: SnapshotOptions) =>
    normalizeProvidersSnapshotPayload(await client.getProvidersSnapshot(options));

  /** The app's own connections get updates in short forms, or as the mere name of a snapshot. Plugins get them whole. */
  function follow(listener: (update: Update) => void) {
    // An update that is a mere name needs a fetch. Without the queue, a whole update that came
    // later could overtake it, and the listener would end on the older state.
    const oneAfterAnother = createSerialQueue();
    const { subscription, release } = lifetime.own(() => client.observeEvents(["providers_snapshot_update"]));
    subscription.subscribe({
      snapshot() {},
      update(message) {
        if (message.type !== "providers_snapshot_update") return;
        const { payload } = message;
        const { snapshotHash, compactSnapshot, entries, cwd, subscriptionId } = payload;
        // With a hash, no compact form and no entries there is only a name. Empty `entries` alone
        // do not prove that, because a compact snapshot carries its entries elsewhere.
        const isName = snapshotHash && !compactSnapshot && entries.length === 0;
        oneAfterAnother(async () => {
          const whole = isName ? { ...(await snapshot({ cwd })), subscriptionId } : payload;
          // Looked at after the fetch, since the API may have ended in the meantime.
          if (!lifetime.signal.aborted) listener(normalizeProvidersSnapshotPayload(whole));
        }).catch((error: unknown) => console.error("A provider snapshot could not be read", error));
      },
    });
    return { ready: subscription.ready, release };
  }

  return {
    listModels: (...args: Parameters<DaemonClient["listProviderModels"]>) => client.listProviderModels(...args),
    listModes: (...args: Parameters<DaemonClient["listProviderModes"]>) => client.listProviderModes(...args),
    // Async so that a provider text without a model rejects, like the failures of the request
    // itself.
    listFeatures: async (
      { provider, ...config }: FeaturesConfig,
      options?: Parameters<DaemonClient["listProviderFeatures"]>[1],
    ) => client.listProviderFeatures({ ...config, ...parseProviderModel(provider) }, options),
    listAvailable: (...args: Parameters<DaemonClient["listAvailableProviders"]>) =>
      client.listAvailableProviders(...args),
    snapshot,
    refresh: (...args: Parameters<DaemonClient["refreshProvidersSnapshot"]>) =>
      client.refreshProvidersSnapshot(...args),
    diagnostic: (...args: Parameters<DaemonClient["getProviderDiagnostic"]>) => client.getProviderDiagnostic(...args),
    async listUsage(...args: Parameters<DaemonClient["listProviderUsage"]>) {
      // Throws before anything is sent when the host's last server info lacks the feature.
      requireFeature({ serverInfo: client.getLastServerInfoMessage() }, "providerUsageList", "list provider usage");
      return client.listProviderUsage(...args);
    },
    subscribe: (listener: (update: Update) => void) => releaseLater(follow(listener).release),

    /** Resolves with the snapshot as soon as no provider in it is loading any more. */
    async waitForReady({ timeoutMs = 60_000, ...options }: SnapshotOptions & { timeoutMs?: number } = {}) {
      // Settled by whichever comes first: a snapshot or update with nothing loading, a failed
      // fetch, the timeout, or the end of the API. Later attempts to settle it have no effect.
      const finished = createDeferred<ProvidersSnapshotPayload>();
      finished.promise.catch(() => {}); // It may fail before anyone waits for it.
      /** The updates that come before the answer, the last one for each folder. */
      const early = new Map<string | undefined, Update>();
      let answer: ProvidersSnapshotPayload | undefined;
      let latest: readonly ProvidersSnapshotPayload["entries"][number][] = [];

      function take(update: Update): void {
        // The folder that counts is the one named in the answer, so until then updates are kept
        // for each folder.
        if (!answer) early.set(update.cwd, update);
        if (!answer || update.cwd !== answer.cwd) return;
        latest = update.entries;
        // An update has no `requestId`; it borrows the answer's to become a full snapshot payload.
        if (!isLoading(update)) finished.resolve({ ...update, requestId: answer.requestId });
      }
      const fail = () => finished.reject(new Error("Ruvak API is disposed"));

      const { ready, release } = follow(take);
      // `follow` throws on an ended API, and nothing is awaited in between, so the abort cannot
      // have slipped by before this is attached.
      lifetime.signal.addEventListener("abort", fail, { once: true });
      let timer: ReturnType<typeof setTimeout> | undefined;
      try {
        // Racing with `finished` lets the end of the API break off the wait for the subscription
        // too.
        await Promise.race([ready, finished.promise]);
        // The time runs from here, not from the call. With p0 ready and p1 loading the message
        // names `p1`; before the first answer `latest` is empty and the message speaks of provider
        // discovery.
        timer = setTimeout(() => {
          const loading = latest.filter(({ status }) => status === "loading").map(({ provider }) => provider);
          const reason = loading.length > 0 ? `providers: ${loading.join(", ")}` : "provider discovery";
          finished.reject(new Error(`Timed out waiting for ${reason}`));
        }, timeoutMs);
        // Asked for only once the subscription is ready, so that no change falls between the two.
        // It is not awaited, because an update or the timeout may finish first.
        snapshot(options).then((payload) => {
          answer = payload;
          latest = payload.entries;
          if (!isLoading(payload)) finished.resolve(payload);
          // `answer` has to be set by now, or `take` would only store the update again. If the
          // answer still shows loading and the early update does not, this ends the wait.
          const update = early.get(payload.cwd);
          if (update) take(update);
        }, finished.reject);
        // The `await` matters: without it the cleanup below would run at once and end the
        // subscription before the result is there.
        return await finished.promise;
      } finally {
        clearTimeout(timer);
        lifetime.signal.removeEventListener("abort", fail);
        await release();
      }
    },
  };
}
