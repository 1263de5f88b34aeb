import { z } from "zod";
import type { KeyValueStore } from "@/base/key-value-store";
import type { SecretStore } from "@/base/secret-store";
import { createSerialQueue } from "@/base/serial-queue";
import {
  isPlaceholderServerId,
  normalizeStoredHostProfile,
  StoredHostRegistrySchema,
  type HostProfile,
} from "../hosts/host-profile";
import { upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";

const STORAGE_KEY = "@ruvak:daemon-registry";

/** Hosts that only a newer version can reach, by a kind of connection that came after this one. */
const NewerHostSchema = z.looseObject({
  serverId: z.string().min(1),
  connections: z.array(z.looseObject({ type: z.string() })).min(1),
});
const knownKinds = new Set(["directTcp", "directSocket", "directPipe", "remoteSsh", "relay"]);

interface SavedHost {
  serverId: string;
  /** Null when this version cannot use it. */
  profile: HostProfile | null;
}

/** Null for what nobody can use, or nobody should have saved. */
function readRecord(record: unknown): SavedHost | null {
  const profile = normalizeStoredHostProfile(record);
  if (profile) return isPlaceholderServerId(profile.serverId) ? null : { serverId: profile.serverId, profile };
  const host = NewerHostSchema.safeParse(record).data;
  const isNewer = host?.connections.some(({ type }) => !knownKinds.has(type));
  return isNewer ? { serverId: host!.serverId, profile: null } : null;
}

/**
 * The saved hosts as the device keeps them: one text for all, with each password apart, as a secret. Nothing is written
 * before it has been read, so that no failure can put a shorter list in the place of the saved one; and what stands there
 * beside our hosts, from a newer version or another window, stays.
 */
export class HostRegistry {
  readonly #storage: KeyValueStore;
  readonly #credentials: SecretStore;
  readonly #inTurn = createSerialQueue();
  /** The hosts that we have read or written there last; null before that. All others are not ours to remove. */
  #ours: ReadonlySet<string> | null = null;
  /** The secrets that there are, by server id; null for one that could not be read. */
  readonly #secrets = new Map<string, string | null>();
  /** Passwords that an older version has put into the text, and that are not kept as secrets yet. */
  readonly #openPasswords = new Map<string, string>();

  constructor(storage: KeyValueStore, credentials: SecretStore) {
    this.#storage = storage;
    this.#credentials = credentials;
  }

  /** Says too whether the text should be written anew. Fails when the text cannot be read. */
  async read(): Promise<{ hosts: HostProfile[]; isOutdated: boolean }> {
    const records = await this.#readRecords();
    const saved = records.map(readRecord).filter((host) => host !== null);
    const profiles = saved.flatMap(({ profile }) => profile ?? []);
    const hosts = await Promise.all(profiles.map((host) => this.#withPassword(host)));
    this.#ours = new Set(hosts.map(({ serverId }) => serverId));
    return { hosts, isOutdated: this.#openPasswords.size > 0 || saved.length < records.length };
  }

  /** In the order of the calls. A password that could not be kept fails the call, after everything else is done. */
  write(hosts: readonly HostProfile[]): Promise<void> {
    return this.#inTurn(async () => {
      const before = this.#ours;
      if (!before) throw new Error("The saved hosts have not been read");
      const ours = new Set(hosts.map(({ serverId }) => serverId));
      const results = await Promise.allSettled(hosts.map((host) => this.#keepPassword(host)));
      const records = hosts.map((host) => ({ ...host, password: this.#openPasswords.get(host.serverId) }));
      const others = (await this.#readRecords()).filter((record) => {
        const host = readRecord(record);
        return host && !before.has(host.serverId) && !ours.has(host.serverId);
      });
      await this.#storage.setItem(STORAGE_KEY, JSON.stringify([...records, ...others]));
      this.#ours = ours;
      await this.#dropPasswords(hosts);
      const failure = results.find((result) => result.status === "rejected");
      if (failure) throw failure.reason;
    });
  }

  /** A text that is no list holds no host. */
  async #readRecords(): Promise<unknown[]> {
    const text = await this.#storage.getItem(STORAGE_KEY);
    try {
      return StoredHostRegistrySchema.parse(JSON.parse(text ?? "[]"));
    } catch {
      return [];
    }
  }

  async #withPassword(host: HostProfile): Promise<HostProfile> {
    const { serverId, password: openPassword } = host;
    if (openPassword) this.#openPasswords.set(serverId, openPassword);
    let secret: string | null = null;
    try {
      secret = await this.#credentials.get(serverId);
      if (secret) this.#secrets.set(serverId, secret);
    } catch (error) {
      this.#secrets.set(serverId, null);
      console.error("[HostRuntime] Failed to read the password of a host", error);
    }
    return secret ? { ...host, password: secret } : host;
  }

  /** Until that has worked, a password in the text stays there. */
  async #keepPassword({ serverId, password }: HostProfile): Promise<void> {
    const secret = this.#secrets.get(serverId);
    const openPassword = this.#openPasswords.get(serverId);
    if (password === openPassword && secret === null) return; // The secret may be a newer one.
    if (password !== openPassword) this.#openPasswords.delete(serverId);
    if (password && password !== secret) {
      await this.#credentials.set(serverId, password);
      this.#secrets.set(serverId, password);
    }
    this.#openPasswords.delete(serverId);
  }

  /** Those of hosts that are gone or have none any more. One that could not be read may still be good. */
  async #dropPasswords(hosts: readonly HostProfile[]): Promise<void> {
    const byServerId = new Map(hosts.map((host) => [host.serverId, host]));
    for (const [serverId, secret] of this.#secrets) {
      const host = byServerId.get(serverId);
      if (host && (host.password || secret === null)) continue;
      await this.#credentials.delete(serverId);
      this.#secrets.delete(serverId);
    }
  }
}

/** Hosts that were met while the saved ones could not be read join these. */
export function joinHosts(saved: readonly HostProfile[], met: readonly HostProfile[]): readonly HostProfile[] {
  return met.reduce(
    (all, { connections, ...host }) =>
      connections.reduce(
        (profiles, connection) => upsertHostConnectionInProfiles({ ...host, profiles, connection }),
        all,
      ),
    saved,
  );
}
