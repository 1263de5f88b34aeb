import type { KeyValueStore } from "@/base/key-value-store";
import type { SecretStore } from "@/base/secret-store";
import { dequal } from "dequal";
import { createSerialQueue } from "@/base/serial-queue";
import { isPlaceholderServerId, StoredHostRegistrySchema, type HostProfile } from "../hosts/host-profile";
import { upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";
import { readHostRecord, updateHostRecord } from "./host-record";

export const STORAGE_KEY = "@ruvak:daemon-registry";

/**
 * The saved hosts as the device keeps them: one text for all, with each password apart, as a secret. Nothing is written
 * before it has been read, so that no failure can put a shorter list in the place of the saved one. Other windows write
 * there too, and newer versions: we only bring what we ourselves have changed, and leave the rest as it stands.
 */
export class HostRegistry {
  readonly #storage: KeyValueStore;
  readonly #credentials: SecretStore;
  readonly #inTurn = createSerialQueue();
  /** Our hosts as they were when we last read or wrote, by server id; null before that. */
  #before: ReadonlyMap<string, HostProfile> | null = null;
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
    const records = (await this.#readRecords()) ?? [];
    const saved = records.map(readHostRecord).filter((host) => host !== null);
    const profiles = saved.flatMap(({ profile }) => profile ?? []);
    const hosts = await Promise.all(profiles.map((host) => this.#withPassword(host)));
    this.#before = new Map(hosts.map((host) => [host.serverId, host]));
    return { hosts, isOutdated: this.#openPasswords.size > 0 || saved.length < records.length };
  }

  /**
   * In the order of the calls. A host that another window has removed stays away, unless it has changed here or is the
   * one that was just added. A password that could not be kept fails the call, after everything else is done.
   */
  write(hosts: readonly HostProfile[], addedServerId?: string): Promise<void> {
    return this.#inTurn(async () => {
      const before = this.#before;
      if (!before) throw new Error("The saved hosts have not been read");
      const current = new Map(hosts.map((host) => [host.serverId, host]));
      const records = (await this.#readRecords())?.flatMap((record) => readHostRecord(record) ?? []);
      const saved = new Map(records?.map((host) => [host.serverId, host]));
      const isRemoved = (host: HostProfile) =>
        records && !saved.has(host.serverId) && host === before.get(host.serverId) && host.serverId !== addedServerId;
      const ours = hosts.filter((host) => !isRemoved(host));
      for (const { serverId } of ours) if (!saved.has(serverId)) this.#secrets.delete(serverId); // Gone with the host.

      const others = (records ?? []).flatMap(({ serverId, record }) =>
        before.has(serverId) || current.has(serverId) ? [] : [record],
      );
      const writeText = async (end = "") => {
        const written = ours.map((host) => {
          const known = saved.get(host.serverId);
          const record = known ? updateHostRecord(known, host, before.get(host.serverId)) : host;
          return { ...record, password: this.#openPasswords.get(host.serverId) };
        });
        await this.#storage.setItem(STORAGE_KEY, JSON.stringify([...written, ...others]) + end);
        this.#before = current;
      };

      // Keeping a password takes a while. A new host is written before that, so that it stays if the page is closed
      // meanwhile.
      // The blank at the end makes it another text than the final one: other windows then hear of that too, and look for
      // the password.
      if (ours.some(({ serverId, password }) => password && !saved.has(serverId))) await writeText(" ");
      const results = await Promise.allSettled(ours.map((host) => this.#keepPassword(host)));
      await writeText();
      await this.#dropPasswords(hosts);
      const failure = results.find((result) => result.status === "rejected");
      if (failure) throw failure.reason;
    });
  }

  /**
   * Finds what other windows have written since. `update` gets what makes our list the newest: hosts that were changed
   * here and are not written yet stay as they are.
   */
  follow(update: (merge: (ours: readonly HostProfile[]) => readonly HostProfile[]) => void): Promise<void> {
    return this.#inTurn(async () => {
      const before = this.#before;
      const records = await this.#readRecords();
      if (!before || !records) return;
      const profiles = records.flatMap((record) => readHostRecord(record)?.profile ?? []);
      const saved = await Promise.all(profiles.map((host) => this.#withPassword(host)));
      update((ours) => this.#merge(ours, saved, before));
    });
  }

  #merge(
    ours: readonly HostProfile[],
    saved: readonly HostProfile[],
    before: ReadonlyMap<string, HostProfile>,
  ): readonly HostProfile[] {
    const told = new Map(saved.map((host) => [host.serverId, host]));
    const known = new Map(before);
    const kept = ours.flatMap((host) => {
      const { serverId } = host;
      if (host !== before.get(serverId) || isPlaceholderServerId(serverId)) return host;
      const found = told.get(serverId);
      // Where the device keeps no secrets, each window has the passwords that were typed in it.
      const other = found && !found.password && host.password ? { ...found, password: host.password } : found;
      if (other && dequal(other, host)) return host;
      if (other) known.set(serverId, other);
      else known.delete(serverId);
      return other ?? [];
    });
    // A host that we knew and no longer have was removed in this window. The saved list will soon say so too.
    const added = saved.filter(
      ({ serverId }) => !before.has(serverId) && !ours.some((host) => host.serverId === serverId),
    );
    for (const host of added) known.set(host.serverId, host);
    this.#before = known;
    const isSame = added.length === 0 && kept.length === ours.length && kept.every((host, at) => host === ours[at]);
    return isSame ? ours : [...kept, ...added];
  }

  /** Null when there is no list. */
  async #readRecords(): Promise<unknown[] | null> {
    const text = await this.#storage.getItem(STORAGE_KEY);
    try {
      return StoredHostRegistrySchema.parse(JSON.parse(text ?? ""));
    } catch {
      return null;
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

  /**
   * Keeps the password as a secret. One that an older version has left in the text stays there until that has worked.
   */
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

  /** Drops the secrets of hosts that are gone or have no password any more. A secret that could not be read stays. */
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
