import type { BulkKeyValueStore } from "@/base/key-value-store";
import { mapUnlessSame } from "@/base/map-unless-same";
import { createSerialQueue } from "@/base/serial-queue";
import { keyValueStore } from "@/device/key-value-store";
import type { ProvidersSnapshotPayload } from "@/protocol/provider-messages";
import type { CompactProviderSnapshot, ProviderSnapshotEntry } from "@/protocol/provider-records";
import { expandProviderSnapshot, normalizeProvidersSnapshotPayload } from "@/protocol/provider-snapshot";
import { buildBodyKey, buildPointerKey, StoredSnapshots, type StoredSnapshot } from "./stored-snapshots";

/** The host says that nothing has changed, but what has not changed is no longer on this device. */
export class ProviderSnapshotCacheMissError extends Error {
  override readonly name = "ProviderSnapshotCacheMissError";

  constructor() {
    super("Daemon returned not-modified without a cached provider snapshot");
  }
}

export interface CachedProviderSnapshot {
  hash: string;
  generatedAt: string;
  /** By provider. */
  fetchedAt?: Record<string, string>;
  compactSnapshot: CompactProviderSnapshot;
  entries: ProviderSnapshotEntry[];
}

export interface ProviderSnapshotCache {
  /** What the host offered in a directory, or in its home, when it was last asked. Never fails. */
  read: (serverId: string, cwd: string | null) => Promise<CachedProviderSnapshot | null>;
  /** The content of that hash, whichever directory it came from. Never fails. */
  readHash: (serverId: string, hash: string) => Promise<CachedProviderSnapshot | null>;
  /** Never fails. Does nothing if the signal has fired by the time that its turn comes. */
  write: (
    snapshot: Omit<CachedProviderSnapshot, "entries"> & { serverId: string; cwd: string | null; signal?: AbortSignal },
  ) => Promise<void>;
  /**
   * Gives the snapshot with all its entries written out, and keeps its content. The same content gives the same models,
   * whatever directory it is for. Fails if it only names a content that is not here.
   */
  materialize: (serverId: string, snapshot: ProvidersSnapshotPayload) => Promise<ProvidersSnapshotPayload>;
}

function expandEntries(compactSnapshot: CompactProviderSnapshot): ProviderSnapshotEntry[] {
  return normalizeProvidersSnapshotPayload({ entries: expandProviderSnapshot(compactSnapshot) }).entries;
}

function stampFetchedAt(entries: ProviderSnapshotEntry[], fetchedAt?: Record<string, string>): ProviderSnapshotEntry[] {
  if (!fetchedAt) return entries;
  return mapUnlessSame(entries, (entry) => {
    // A host may call a provider "constructor".
    const time = Object.hasOwn(fetchedAt, entry.provider) ? fetchedAt[entry.provider] : undefined;
    if (time === entry.fetchedAt) return entry;
    const { fetchedAt: _old, ...rest } = entry;
    return time === undefined ? rest : { ...rest, fetchedAt: time };
  });
}

/**
 * Keeps on the device what hosts' providers offer, so that a host need not send again what has not changed. Directories
 * with the same offer share one body.
 */
export function createProviderSnapshotCache(
  storage: BulkKeyValueStore,
  { maxBytes = 4 * 1024 * 1024 }: { maxBytes?: number } = {},
): ProviderSnapshotCache {
  const bodies = new Map<string, CachedProviderSnapshot>();
  const stored = new StoredSnapshots({
    storage,
    maxBytes,
    onRemove(keys) {
      for (const key of keys) bodies.delete(key);
    },
  });
  const inTurn = createSerialQueue();

  /** After a failure nothing that is remembered can be trusted. */
  const run = <Result>(step: () => Promise<Result>): Promise<Result | null> =>
    inTurn(step).catch((error: unknown) => {
      stored.forget();
      bodies.clear();
      console.warn("[ProviderSnapshotCache]", error);
      return null;
    });

  async function keepBody(key: string, record: StoredSnapshot): Promise<CachedProviderSnapshot | null> {
    const { hash, generatedAt, compactSnapshot } = record;
    if (!compactSnapshot) return null;
    try {
      const body = { hash, generatedAt, compactSnapshot, entries: expandEntries(compactSnapshot) };
      bodies.set(key, body);
      return body;
    } catch (error) {
      if (!(error instanceof RangeError)) throw error;
      await stored.remove([key]);
      // The pointers to it are found then.
      stored.forget();
      return null;
    }
  }

  async function readBody(serverId: string, hash: string): Promise<CachedProviderSnapshot | null> {
    const key = buildBodyKey(serverId, hash);
    const held = bodies.get(key);
    if (held) return held;
    const record = await stored.read(key);
    return record && keepBody(key, record);
  }

  return {
    read: (serverId, cwd) =>
      run(async () => {
        const pointer = await stored.read(buildPointerKey(serverId, cwd));
        if (!pointer) return null;
        const { hash, generatedAt, fetchedAt } = pointer;
        const body = await readBody(serverId, hash);
        if (body) return { ...body, generatedAt, fetchedAt, entries: stampFetchedAt(body.entries, fetchedAt) };
        await stored.reconcile();
        return null;
      }),

    readHash: (serverId, hash) => run(() => readBody(serverId, hash)),

    async write({ serverId, cwd, hash, generatedAt, fetchedAt, compactSnapshot, signal }) {
      const record = { version: 2, hash, generatedAt } as const;
      await run(async () => {
        if (signal?.aborted) return;
        await stored.write(
          { key: buildBodyKey(serverId, hash), record: { ...record, compactSnapshot } },
          { key: buildPointerKey(serverId, cwd), record: { ...record, fetchedAt } },
        );
      });
    },

    async materialize(serverId, snapshot) {
      const { snapshotHash: hash, compactSnapshot, generatedAt, fetchedAt } = snapshot;
      if (!hash) return normalizeProvidersSnapshotPayload(snapshot);
      const body = await run(async () => {
        const held = await readBody(serverId, hash);
        if (held) return held;
        if (!compactSnapshot) throw new ProviderSnapshotCacheMissError();
        const key = buildBodyKey(serverId, hash);
        const record: StoredSnapshot = { version: 2, hash, generatedAt, compactSnapshot };
        return (await stored.write({ key, record })) ? keepBody(key, record) : null;
      });
      const content = body?.compactSnapshot ?? compactSnapshot;
      if (!content) throw new ProviderSnapshotCacheMissError();
      const entries = stampFetchedAt(body?.entries ?? expandEntries(content), fetchedAt);
      return { ...snapshot, compactSnapshot: content, entries };
    },
  };
}

/** The instance that the app uses. It looks at the storage when it is first used. */
export const providerSnapshotCache = createProviderSnapshotCache(keyValueStore);
