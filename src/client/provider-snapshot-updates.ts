import type { ClientCore } from "./client-core.ts";
import type { MessageOf } from "./message-types.ts";

type SnapshotReference = MessageOf<"providers_snapshot_update">;

interface Resolution {
  latest: SnapshotReference;
}

/** Fetches the provider snapshots that the daemon only named, and delivers them in the place of their names. */
export class ProviderSnapshotUpdates {
  readonly #core: ClientCore;
  /** What is being fetched: one snapshot at a time for a subscription and a directory. */
  readonly #pending = new Map<string, Resolution>();

  constructor(core: ClientCore) {
    this.#core = core;
  }

  receive(reference: SnapshotReference): void {
    const { subscriptionId, cwd } = reference.payload;
    const key = JSON.stringify([subscriptionId, cwd]);
    const pending = this.#pending.get(key);
    if (pending) {
      pending.latest = reference;
      return;
    }
    const resolution = { latest: reference };
    this.#pending.set(key, resolution);
    void this.#resolve(key, resolution);
  }

  /** The connection is gone, and what is being fetched with it. */
  clear(): void {
    this.#pending.clear();
  }

  async #resolve(key: string, resolution: Resolution): Promise<void> {
    const { logger, subscriptions } = this.#core;
    const isPending = () => this.#pending.get(key) === resolution;
    const isWanted = () => isPending() && subscriptions.owns(resolution.latest);
    try {
      while (isWanted()) {
        const asked = resolution.latest;
        const snapshot = await this.#fetch(asked.payload.cwd);
        const { latest } = resolution;
        if (latest !== asked && latest.payload.snapshotHash !== snapshot.snapshotHash) continue;
        if (!isWanted()) return;
        this.#pending.delete(key);
        const { subscriptionId } = latest.payload;
        this.#core.deliverSessionMessage({ type: asked.type, payload: { ...snapshot, subscriptionId } });
      }
    } catch (error) {
      if (isPending()) logger.error({ err: error }, "Failed to resolve provider snapshot");
    } finally {
      if (isPending()) this.#pending.delete(key);
    }
  }

  #fetch(cwd: string | undefined) {
    return this.#core.requests.sendNamespacedCorrelatedSessionRequest({
      message: { type: "get_providers_snapshot_request", cwd },
    });
  }
}
