import type { KeyValueStore } from "@/base/key-value-store";
import { Listeners } from "@/base/listeners";
import type { SecretStore } from "@/base/secret-store";
import { createSerialQueue } from "@/base/serial-queue";
import type { DaemonClient } from "@/client/daemon-client";
import { projectIconCache } from "@/replica/projects/project-icon-cache";
import type { revokePushNotifications } from "@/replica/notifications/push-notifications";
import type { ConnectionHandover } from "../connection/host-runtime-controller";
import type { HostAppearance, HostBadgeDisplay, HostColor } from "../hosts/host-appearance";
import type { HostConnection } from "../hosts/host-connection";
import type { HostProfile } from "../hosts/host-profile";
import { upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";
import { HostRegistry, joinHosts } from "./host-registry";
import { HostRuntimes, type HostRuntimesOptions } from "./host-runtimes";

export interface NewConnection {
  serverId: string;
  label?: string | undefined;
  password?: string | undefined;
  connection: HostConnection;
  /** Connected over this connection. The host takes it over. */
  existingClient?: DaemonClient | undefined;
  /** The host to which this connection has led so far. It keeps the others that it has. */
  takenFrom?: string | undefined;
}

export interface SavedHostsOptions extends HostRuntimesOptions {
  storage: KeyValueStore;
  credentials: SecretStore;
  revokePushNotifications: typeof revokePushNotifications;
}

type Change = (host: HostProfile) => HostProfile;

/** The list with one host changed. */
function withHost(hosts: readonly HostProfile[], serverId: string, change: Change): readonly HostProfile[] {
  const updatedAt = new Date().toISOString();
  return hosts.map((host) => (host.serverId === serverId ? { ...change(host), updatedAt } : host));
}

/** Null without any connection left. */
function withoutConnection(host: HostProfile, connectionId: string): HostProfile | null {
  const connections = host.connections.filter(({ id }) => id !== connectionId);
  const [first] = connections;
  if (!first) return null;
  const isPreferred = host.preferredConnectionId === connectionId;
  return { ...host, connections, preferredConnectionId: isPreferred ? first.id : host.preferredConnectionId };
}

/**
 * The list of saved hosts. What runs follows from it: a host is connected for as long as it is in the list. Changes show
 * at once and are written after, but for those of an appearance, which show when they are written.
 */
export class SavedHosts extends HostRuntimes {
  readonly #registry: HostRegistry;
  readonly #revokePushNotifications: typeof revokePushNotifications;
  readonly #inTurn = createSerialQueue();
  readonly #hostListListeners = new Listeners();
  #hosts: readonly HostProfile[] = [];
  /** What is stored is in the list. */
  #hasRead = false;
  #reading: Promise<void> | undefined;

  constructor({ storage, credentials, ...options }: SavedHostsOptions) {
    super(options);
    this.#registry = new HostRegistry(storage, credentials);
    this.#revokePushNotifications = options.revokePushNotifications;
  }

  /** Another list whenever anything in it has changed. */
  getHosts(): readonly HostProfile[] {
    return this.#hosts;
  }

  /** Tells of changes of the list, and how far it is loaded. */
  subscribeHostList(listener: () => void): () => void {
    return this.#hostListListeners.add(listener);
  }

  /** The host that has been online for the longest time. */
  getEarliestOnlineHostServerId(): string | null {
    let earliest: { serverId: string; since: string } | null = null;
    for (const { serverId } of this.#hosts) {
      const since = this.getSnapshot(serverId)?.lastOnlineAt;
      if (since && (!earliest || since < earliest.since)) earliest = { serverId, since };
    }
    return earliest && earliest.serverId;
  }

  /** Takes in a way to a daemon that has said who it is. Every host that is added comes through here. */
  async upsertHostConnection({ existingClient, takenFrom, ...learnt }: NewConnection): Promise<HostProfile> {
    await this.#whenReady();
    const serverId = learnt.serverId.trim();
    const profiles = takenFrom
      ? withHost(this.#hosts, takenFrom, (host) => withoutConnection(host, learnt.connection.id) ?? host)
      : this.#hosts;
    const hosts = upsertHostConnectionInProfiles({ ...learnt, profiles });
    const handover = existingClient && { connectionId: learnt.connection.id, existingClient };
    this.#setHosts(hosts, handover && new Map([[serverId, handover]]));
    this.#persistInBackground(serverId);
    const profile = hosts.find((host) => host.serverId === serverId);
    if (!profile) throw new Error(`Host ${learnt.serverId} was not inserted`);
    return profile;
  }

  /** Fails when the change cannot be written. It still holds until the app ends. */
  updateHost(serverId: string, change: Change): Promise<void> {
    return this.#edit((hosts) => withHost(hosts, serverId, change));
  }

  renameHost(serverId: string, label: string): Promise<void> {
    return this.updateHost(serverId, (host) => ({ ...host, label }));
  }

  /** Without a text the host has none any more. Connections that were refused are tried again. */
  setHostPassword(serverId: string, password?: string | null): Promise<void> {
    return this.updateHost(serverId, (host) => ({ ...host, password: password || undefined }));
  }

  setHostColor(serverId: string, color: HostColor): Promise<void> {
    return this.#changeAppearance(serverId, { color });
  }

  setHostBadgeDisplay(serverId: string, badgeDisplay: HostBadgeDisplay | null): Promise<void> {
    return this.#changeAppearance(serverId, { badgeDisplay });
  }

  async removeHost(serverId: string): Promise<void> {
    const client = this.getClient(serverId);
    await this.#revokePushNotifications({ serverId, ...(client && { client }) });
    await this.#edit((hosts) => hosts.filter((host) => host.serverId !== serverId));
  }

  /** With its last connection the host goes too. */
  async removeConnection(serverId: string, connectionId: string): Promise<void> {
    const host = this.#hosts.find((each) => each.serverId === serverId);
    if (host && !withoutConnection(host, connectionId)) return this.removeHost(serverId);
    await this.updateHost(serverId, (current) => withoutConnection(current, connectionId) ?? current);
  }

  /** Brings the saved hosts into the list, once. After a failure the next call tries again. */
  async readSavedHosts(): Promise<void> {
    if (this.#hasRead) return;
    this.#reading ??= this.#read().finally(() => {
      this.#reading = undefined;
    });
    await this.#reading;
  }

  protected emitHostList(): void {
    this.#hostListListeners.call();
  }

  protected override reconcileServerId(placeholderId: string, serverId: string): boolean {
    const isMoved = super.reconcileServerId(placeholderId, serverId);
    if (isMoved) {
      this.#hosts = withHost(this.#hosts, placeholderId, (host) => ({ ...host, serverId }));
      this.emitHostList();
      this.#persistInBackground();
    }
    return isMoved;
  }

  /** A host that a link has brought is named by its id until it tells its own name. */
  protected override connectionChanged(serverId: string): void {
    const { connectionStatus, client } = this.getSnapshot(serverId) ?? {};
    if (connectionStatus !== "online") return;
    const isNameless = this.#hosts.some((host) => host.serverId === serverId && host.label === serverId);
    const hostname = isNameless && client?.getLastServerInfoMessage()?.hostname;
    if (!hostname) return;
    this.renameHost(serverId, hostname).catch((error: unknown) => {
      console.error("[HostRuntime] Failed to persist a host's name", error);
    });
  }

  async #read(): Promise<void> {
    const { hosts, isOutdated } = await this.#registry.read();
    projectIconCache.setHosts(hosts.map(({ serverId }) => serverId));
    await projectIconCache.restore(); // They are there with the first picture.
    const met = this.#hosts;
    this.#hosts = joinHosts(hosts, met);
    this.#hasRead = true;
    this.syncHosts(this.#hosts);
    if (isOutdated || met.length > 0) this.#persistInBackground();
  }

  /** Comes before every change. When storage cannot be read, the list works all the same, but only until the app ends. */
  async #whenReady(): Promise<void> {
    if (!this.#hasRead) await this.readSavedHosts().catch(() => {});
  }

  async #edit(change: (hosts: readonly HostProfile[]) => readonly HostProfile[]): Promise<void> {
    await this.#whenReady();
    this.#setHosts(change(this.#hosts));
    await this.#registry.write(this.#hosts);
  }

  #changeAppearance(serverId: string, appearance: Partial<HostAppearance>): Promise<void> {
    const change = (hosts: readonly HostProfile[]) =>
      withHost(hosts, serverId, (host) => ({ ...host, appearance: { ...host.appearance, ...appearance } }));
    return this.#inTurn(async () => {
      await this.readSavedHosts();
      const before = this.#hosts;
      const changed = change(before);
      await this.#registry.write(changed);
      if (this.#hosts === before) this.#setHosts(changed);
      else await this.#edit(change); // Another change came meanwhile, and must not be undone.
    });
  }

  #setHosts(hosts: readonly HostProfile[], handovers?: ReadonlyMap<string, ConnectionHandover>): void {
    this.#hosts = hosts;
    this.syncHosts(hosts, handovers);
    this.emitHostList();
  }

  #persistInBackground(addedServerId?: string): void {
    this.#registry.write(this.#hosts, addedServerId).catch((error: unknown) => {
      console.error("[HostRuntime] Failed to persist host registry", error);
    });
  }
}
