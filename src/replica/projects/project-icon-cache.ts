import { z } from "zod";
import type { KeyValueStore } from "@/base/key-value-store";
import { createSerialQueue } from "@/base/serial-queue";
import type { DaemonClient } from "@/client/daemon-client";
import { keyValueStore } from "@/device/key-value-store";
import { ProjectIconPayloadSchema, type ProjectIconPayload } from "@/protocol/project-records";

const STORAGE_KEY = "@ruvak:project-icon-cache";
const MAX_ENTRIES = 512;
// In a browser the entry shares a few megabytes with drafts and settings.
const MAX_ICON_LENGTH = 64 * 1024;
const MAX_TOTAL_LENGTH = 1024 * 1024;
const PERSIST_DELAY_MS = 250;
const UNUSED_QUERY_MS = 60 * 60 * 1000;

const EntrySchema = z.object({
  serverId: z.string(),
  projectId: z.string(),
  revision: z.string(),
  /** Null: the project has none. */
  icon: ProjectIconPayloadSchema.nullable(),
});
const StoredSchema = z.object({ version: z.literal(1), entries: z.array(z.unknown()) });

type Entry = z.infer<typeof EntrySchema>;
export type CachedIconTarget = Omit<Entry, "icon">;

export interface IconQueryTarget {
  serverId: string;
  projectId: string;
  iconWorkingDir: string;
  customIconRevision?: string | null | undefined;
  iconRevision?: string | null | undefined;
}

type IconClient = Pick<DaemonClient, "getProjectIcon" | "requestProjectIcon">;

const keyOf = ({ serverId, projectId, revision }: CachedIconTarget) => JSON.stringify([serverId, projectId, revision]);
const lengthOf = ({ icon }: Entry) => icon?.data.length ?? 0;

/** The project icons that the hosts have sent, kept on the device so that they are on screen before a host answers. */
export class ProjectIconCache {
  readonly #storage: KeyValueStore;
  readonly #inTurn = createSerialQueue();
  /** Oldest first. */
  readonly #entries = new Map<string, Entry>();
  #activeServerIds = new Set<string>();
  #persistTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(storage: KeyValueStore) {
    this.#storage = storage;
  }

  /** Icons of all other hosts are forgotten. */
  setHosts(serverIds: string[]): void {
    this.#activeServerIds = new Set(serverIds);
    const gone = [...this.#entries].filter(([, { serverId }]) => !this.#activeServerIds.has(serverId));
    for (const [key] of gone) this.#entries.delete(key);
    if (gone.length) this.#schedulePersist();
  }

  /** Takes what is stored of the active hosts; what cannot be read is left out. */
  async restore(): Promise<void> {
    try {
      const stored = StoredSchema.parse(JSON.parse((await this.#storage.getItem(STORAGE_KEY)) ?? "null"));
      for (const item of stored.entries) {
        const { data: entry } = EntrySchema.safeParse(item);
        if (entry && this.#activeServerIds.has(entry.serverId)) this.#entries.set(keyOf(entry), entry);
      }
    } catch {
      // A failure loses nothing, since the hosts have the icons too.
    }
  }

  /** Null when the project is known to have no icon, undefined when nothing is known. */
  read(target: CachedIconTarget): ProjectIconPayload | null | undefined {
    return this.#entries.get(keyOf(target))?.icon;
  }

  write(target: CachedIconTarget, icon: ProjectIconPayload | null): void {
    const { serverId, projectId, revision } = target;
    this.#put({ serverId, projectId, revision, icon });
    this.#schedulePersist();
  }

  /**
   * How to load an icon through the query cache. `byProject` says whether the host knows icons by project; older ones
   * know them by directory, and with null, while that is not known, nothing is asked.
   */
  query(target: IconQueryTarget, byProject: boolean | null, getClient: () => IconClient | null, enabled: boolean) {
    const { serverId, projectId, iconWorkingDir, iconRevision, customIconRevision } = target;
    const cached = iconRevision ? { serverId, projectId, revision: iconRevision } : undefined;
    const queryKey =
      byProject === null
        ? ["projectIcon", serverId, "pending", projectId]
        : byProject
          ? ["projectIcon", serverId, projectId, iconRevision ?? customIconRevision ?? "automatic"]
          : ["projectIcon", serverId, "legacy", iconWorkingDir];
    return {
      queryKey,
      queryFn: async () => {
        const client = getClient();
        // Between two connections a host has none. Null would say for good that there is no icon.
        if (!client) throw new Error("The host is away.");
        const { icon, error } = await (byProject
          ? client.getProjectIcon(projectId)
          : client.requestProjectIcon(iconWorkingDir));
        if (error) throw new Error(error);
        if (cached) this.write(cached, icon);
        return icon;
      },
      // Asked about no directory, an older host might look in its own.
      enabled: enabled && byProject !== null && (byProject || iconWorkingDir.trim() !== "") && getClient() !== null,
      gcTime: UNUSED_QUERY_MS,
      initialData: cached && this.read(cached),
    };
  }

  reconcileServerId(oldServerId: string, newServerId: string): void {
    for (const entry of [...this.#entries.values()].filter(({ serverId }) => serverId === oldServerId)) {
      this.#entries.delete(keyOf(entry));
      this.#put({ ...entry, serverId: newServerId });
    }
    if (this.#activeServerIds.delete(oldServerId)) this.#activeServerIds.add(newServerId);
    this.#schedulePersist();
  }

  async flush(): Promise<void> {
    clearTimeout(this.#persistTimer);
    this.#persistTimer = undefined;
    const text = JSON.stringify({ version: 1, entries: [...this.#entries.values()] });
    await this.#inTurn(() => this.#storage.setItem(STORAGE_KEY, text)).catch(() => {
      // If the icons can't be kept, only the next start is slower.
    });
  }

  #put(entry: Entry): void {
    const key = keyOf(entry);
    this.#entries.delete(key);
    if (lengthOf(entry) > MAX_ICON_LENGTH) return;
    this.#entries.set(key, entry);
    let length = 0;
    for (const each of this.#entries.values()) length += lengthOf(each);
    for (const [oldestKey, oldest] of this.#entries) {
      if (this.#entries.size <= MAX_ENTRIES && length <= MAX_TOTAL_LENGTH) return;
      this.#entries.delete(oldestKey);
      length -= lengthOf(oldest);
    }
  }

  #schedulePersist(): void {
    this.#persistTimer ??= setTimeout(() => void this.flush(), PERSIST_DELAY_MS);
  }
}

export const projectIconCache = new ProjectIconCache(keyValueStore);
