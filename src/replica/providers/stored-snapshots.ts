import { z } from "zod";
import type { BulkKeyValueStore } from "@/base/key-value-store";
import { parseJson } from "@/base/parse-json";
import { utf8ByteLength } from "@/base/utf8-byte-length";
import { CompactProviderSnapshotSchema } from "@/protocol/provider-records";

const prefix = "@ruvak/provider-snapshot/v2:";
const outdatedKeys = /^@ruvak\/provider-snapshot(\/v1:|-index\/v[12]$)/;

const CacheKeySchema = z.tuple([z.string(), z.enum(["cwd", "hash"]), z.string().nullable()]);

/** Either a pointer, which names what a place on a host offers, or the body that it names. */
const StoredSnapshotSchema = z.strictObject({
  version: z.literal(2),
  hash: z.string(),
  generatedAt: z.iso.datetime({ offset: true }),
  /** Only in a body. */
  compactSnapshot: CompactProviderSnapshotSchema.optional(),
  /** Only in a pointer. */
  fetchedAt: z.record(z.string(), z.string()).optional(),
});
export type StoredSnapshot = z.infer<typeof StoredSnapshotSchema>;

const buildKey = (...parts: z.infer<typeof CacheKeySchema>) => prefix + JSON.stringify(parts);
/** Without a directory: for the host's home. */
export const buildPointerKey = (serverId: string, cwd: string | null) => buildKey(serverId, "cwd", cwd);
export const buildBodyKey = (serverId: string, hash: string) => buildKey(serverId, "hash", hash);

/** Gives nothing for a record that is damaged, or that doesn't belong under its key. */
function parseStoredSnapshot(key: string, text: string): { record: StoredSnapshot; bodyKey: string } | undefined {
  const { data: parts } = CacheKeySchema.safeParse(parseJson(key.slice(prefix.length)));
  const { data: record } = StoredSnapshotSchema.safeParse(parseJson(text));
  if (!parts || !record) return undefined;
  const [serverId, kind, name] = parts;
  const isBody = record.compactSnapshot !== undefined;
  if (kind === "hash" ? !isBody || record.hash !== name : isBody) return undefined;
  return { record, bodyKey: buildBodyKey(serverId, record.hash) };
}

interface IndexEntry {
  key: string;
  isPointer: boolean;
  bytes: number;
  /** A body is as young as the youngest pointer to it. */
  writtenAt: string;
}

const describe = (key: string, text: string, { compactSnapshot, generatedAt }: StoredSnapshot): IndexEntry => ({
  key,
  isPointer: compactSnapshot === undefined,
  bytes: utf8ByteLength(key) + utf8ByteLength(text),
  writtenAt: generatedAt,
});
const sumBytes = (entries: readonly IndexEntry[]) => entries.reduce((sum, { bytes }) => sum + bytes, 0);
const later = (one: string, other: string) => (one.localeCompare(other) < 0 ? other : one);

/** The order in which records go when the space runs out: no body before the pointers to it. */
function oldestFirst(one: IndexEntry, other: IndexEntry): number {
  return (
    one.writtenAt.localeCompare(other.writtenAt) ||
    Number(other.isPointer) - Number(one.isPointer) ||
    one.key.localeCompare(other.key)
  );
}

/** Sorts by age, and takes off as many of the oldest as it needs to come down to so many bytes. */
function makeRoom(entries: readonly IndexEntry[], maxBytes: number): { kept: IndexEntry[]; evicted: string[] } {
  const kept = entries.toSorted(oldestFirst);
  const evicted: string[] = [];
  for (let total = sumBytes(kept); total > maxBytes && kept.length > 0;) {
    const oldest = kept.shift()!;
    evicted.push(oldest.key);
    total -= oldest.bytes;
  }
  return { kept, evicted };
}

interface Options {
  storage: BulkKeyValueStore;
  /** What keys and texts may take together. */
  maxBytes: number;
  /** Is told of records before they are removed. */
  onRemove: (keys: readonly string[]) => void;
}

/**
 * The records of provider snapshots on this device. What is there is found out at the first use, and anew after a
 * failure. Its operations must not overlap: the cache above runs them in turn.
 */
export class StoredSnapshots {
  readonly #options: Options;
  #index: IndexEntry[] | undefined;

  constructor(options: Options) {
    this.#options = options;
  }

  /** Looks at the storage again before the next operation. */
  forget(): void {
    this.#index = undefined;
  }

  /** Removes a record that turns out to be damaged. */
  async read(key: string): Promise<StoredSnapshot | null> {
    await this.#readIndex();
    const text = await this.#options.storage.getItem(key);
    if (text === null) return null;
    const stored = parseStoredSnapshot(key, text);
    if (stored) return stored.record;
    await this.remove([key]);
    return null;
  }

  async remove(keys: readonly string[]): Promise<void> {
    if (keys.length === 0) return;
    this.#index = this.#index?.filter(({ key }) => !keys.includes(key));
    this.#options.onRemove(keys);
    await this.#options.storage.multiRemove(keys);
  }

  /**
   * Writes a body, or a pointer together with its body, which is written only if it is new. The oldest records make room;
   * what is too large even so is left out, the pointer first. Says whether the body is there now.
   */
  async write(body: { key: string; record: StoredSnapshot }, pointer?: typeof body): Promise<boolean> {
    const { maxBytes, storage } = this.#options;
    const index = await this.#readIndex();
    const texts = new Map<string, string>();
    const prepare = ({ key, record }: typeof body): IndexEntry => {
      const text = JSON.stringify(record);
      texts.set(key, text);
      return describe(key, text, record);
    };
    const bodyEntry = index.find(({ key }) => key === body.key) ?? prepare(body);
    const pointerEntry = pointer && prepare(pointer);

    let written = [bodyEntry];
    if (pointerEntry && bodyEntry.bytes + pointerEntry.bytes <= maxBytes) {
      written = [{ ...bodyEntry, writtenAt: later(bodyEntry.writtenAt, pointerEntry.writtenAt) }, pointerEntry];
    } else if (bodyEntry.bytes > maxBytes) {
      written = [];
    }

    const ownKeys = [body.key, ...(pointer ? [pointer.key] : [])];
    const isWritten = (own: string) => written.some(({ key }) => key === own);
    const others = index.filter(({ key }) => !ownKeys.includes(key));
    const { kept, evicted } = makeRoom(others, maxBytes - sumBytes(written));
    // An older record must not stay under a key that is written now.
    await this.remove([...ownKeys.filter((key) => !isWritten(key)), ...evicted]);
    for (const { key } of written) {
      const text = texts.get(key);
      if (text !== undefined) await storage.setItem(key, text);
    }
    this.#index = [...kept, ...written];
    return isWritten(body.key);
  }

  /** Removes what is damaged, points at nothing or finds no room, and what older versions of the app have left. */
  async reconcile(): Promise<IndexEntry[]> {
    const { maxBytes, storage } = this.#options;
    const keys = await storage.getAllKeys();
    const outdated = keys.filter((key) => outdatedKeys.test(key));
    if (outdated.length > 0) await storage.multiRemove(outdated);

    const entries = new Map<string, IndexEntry>();
    const pointers: { key: string; bodyKey: string; generatedAt: string }[] = [];
    const damaged: string[] = [];
    for (const [key, text] of await storage.multiGet(keys.filter((one) => one.startsWith(prefix)))) {
      if (text === null) continue;
      const stored = parseStoredSnapshot(key, text);
      if (!stored) {
        damaged.push(key);
        continue;
      }
      const { record, bodyKey } = stored;
      entries.set(key, describe(key, text, record));
      if (bodyKey !== key) pointers.push({ key, bodyKey, generatedAt: record.generatedAt });
    }
    for (const { key, bodyKey, generatedAt } of pointers) {
      const body = entries.get(bodyKey);
      if (body) {
        body.writtenAt = later(body.writtenAt, generatedAt);
      } else {
        entries.delete(key);
        damaged.push(key);
      }
    }
    const { kept, evicted } = makeRoom([...entries.values()], maxBytes);
    await this.remove([...damaged, ...evicted]);
    this.#index = kept;
    return kept;
  }

  async #readIndex(): Promise<IndexEntry[]> {
    return this.#index ?? this.reconcile();
  }
}
