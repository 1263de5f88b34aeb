import { z } from "zod";
import type { KeyValueStore } from "@/base/key-value-store";
import type { SecretStore } from "@/base/secret-store";
import { createSerialQueue } from "@/base/serial-queue";
import { isPlaceholderServerId, normalizeStoredHostProfile, type HostProfile } from "../hosts/host-profile";
import { upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";

const STORAGE_KEY = "@ruvak:daemon-registry";

/** Hosts that only a newer version can reach, by a kind of connection that came after this one. */
const NewerHostSchema = z.looseObject({
  serverId: z.string().min(1),
  connections: z.array(z.looseObject({ type: z.string() })).min(1),
});
type NewerHost = z.infer<typeof NewerHostSchema>;
const knownKinds = new Set(["directTcp", "directSocket", "directPipe", "remoteSsh", "relay"]);

function readNewerHost(record: unknown): NewerHost | undefined {
  const host = NewerHostSchema.safeParse(record).data;
  return host?.connections.some(({ type }) => !knownKinds.has(type)) ? host : undefined;
}

/**
 * The saved hosts as the device keeps them: one text for all, with each password apart, as a secret. Nothing is written
 * before it has been read, so that no failure can put a shorter list in the place of the saved one.
 */
export class HostRegistry {
  readonly #storage: KeyValueStore;
  readonly #credentials: SecretStore;
  readonly #inTurn = createSerialQueue();
  #hasRead = false;
  #newerHosts: NewerHost[] = [];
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
    const records = parseList(await this.#storage.getItem(STORAGE_KEY));
    const hosts: HostProfile[] = [];
    const newerHosts: NewerHost[] = [];
    for (const record of records) {
      const host = normalizeStoredHostProfile(record);
      const newerHost = host ? undefined : readNewerHost(record);
      if (host && !isPlaceholderServerId(host.serverId)) hosts.push(host);
      if (newerHost) newerHosts.push(newerHost);
    }
    const withPasswords = await Promise.all(hosts.map((host) => this.#withPassword(host)));
    this.#newerHosts = newerHosts;
    this.#hasRead = true;
    const isOutdated = this.#openPasswords.size > 0 || hosts.length + newerHosts.length < records.length;
    return { hosts: withPasswords, isOutdated };
  }

  /** In the order of the calls. A password that could not be kept fails the call, after everything else is done. */
  write(hosts: readonly HostProfile[]): Promise<void> {
    return this.#inTurn(async () => {
      if (!this.#hasRead) throw new Error("The saved hosts have not been read");
      const results = await Promise.allSettled(hosts.map((host) => this.#keepPassword(host)));
      const records = hosts.map((host) => ({ ...host, password: this.#openPasswords.get(host.serverId) }));
      const newer = this.#newerHosts.filter(({ serverId }) => hosts.every((host) => host.serverId !== serverId));
      await this.#storage.setItem(STORAGE_KEY, JSON.stringify([...records, ...newer]));
      await this.#dropPasswords(hosts);
      const failure = results.find((result) => result.status === "rejected");
      if (failure) throw failure.reason;
    });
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

/** A text that is no list holds no host. */
function parseList(text: string | null): unknown[] {
  try {
    return z.array(z.unknown()).parse(JSON.parse(text ?? "[]"));
  } catch {
    return [];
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
