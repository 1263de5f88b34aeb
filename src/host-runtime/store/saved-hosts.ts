import type { KeyValueStore } from "@/base/key-value-store";
import { Listeners } from "@/base/listeners";
import type { SecretStore } from "@/base/secret-store";
import { createSerialQueue } from "@/base/serial-queue";
import type { DaemonClient } from "@/client/daemon-client";
import { keepWorkspaceLabels } from "@/replica/directory/workspace-labels/keep-workspace-labels";
import { projectIconCache } from "@/replica/projects/project-icon-cache";
import type { HostAppearance, HostBadgeDisplay, HostColor } from "../hosts/host-appearance";
import type { HostConnection } from "../hosts/host-connection";
import type { HostProfile } from "../hosts/host-profile";
import { upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";
import { HostRegistry, joinHosts } from "./host-registry";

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

interface SavedHostsOptions {
  storage: KeyValueStore;
  credentials: SecretStore;
  /** Runs while the host is still there. */
  beforeRemoval: (serverId: string) => Promise<void>;
}

export type SavedHosts = ReturnType<typeof createSavedHosts>;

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
 * The list of saved hosts. Changes show at once and are written after, but for those of an appearance, which show when
 * they are written.
 */
export function createSavedHosts({ storage, credentials, beforeRemoval }: SavedHostsOptions) {
  const registry = new HostRegistry(storage, credentials);
  const inTurn = createSerialQueue();
  const listeners = new Listeners<NewConnection | undefined>();
  let hosts: readonly HostProfile[] = [];
  let status: "loading" | "ready" = "loading";
  /** What is stored is in the list. */
  let hasRead = false;
  let reading: Promise<void> | undefined;

  function setHosts(changed: readonly HostProfile[], added?: NewConnection): void {
    hosts = changed;
    listeners.call(added);
  }

  function persistInBackground(addedServerId?: string): void {
    registry.write(hosts, addedServerId).catch((error: unknown) => {
      console.error("[HostRuntime] Failed to persist host registry", error);
    });
  }

  async function read(): Promise<void> {
    try {
      const { hosts: saved, isOutdated } = await registry.read();
      const serverIds = saved.map(({ serverId }) => serverId);
      projectIconCache.setHosts(serverIds);
      // Awaited, so that icons and labels are there when the hosts are first drawn.
      await Promise.all([projectIconCache.restore(), keepWorkspaceLabels(storage, serverIds)]);
      const met = hosts;
      hosts = joinHosts(saved, met);
      hasRead = true;
      if (isOutdated || met.length > 0) persistInBackground();
    } finally {
      reading = undefined;
      status = "ready";
      listeners.call(undefined);
    }
  }

  /** Brings the saved hosts into the list, once. After a failure the next call tries again. */
  async function readSavedHosts(): Promise<void> {
    if (!hasRead) await (reading ??= read());
  }

  /** To be called when another tab has written the list. What is new there shows here too. */
  async function followOtherTabs(): Promise<void> {
    try {
      await readSavedHosts();
      await registry.follow((merge) => {
        const merged = merge(hosts);
        if (merged !== hosts) setHosts(merged);
      });
    } catch (error) {
      console.error("[HostRuntime] Failed to read what another tab has changed in the hosts", error);
    }
  }

  /** Comes before every change. When storage cannot be read, the list works all the same, but only until the app ends. */
  const whenReady = () => readSavedHosts().catch(() => {});

  async function edit(change: (current: readonly HostProfile[]) => readonly HostProfile[]): Promise<void> {
    await whenReady();
    setHosts(change(hosts));
    await registry.write(hosts);
  }

  /** Fails when the change cannot be written. It still holds until the app ends. */
  const updateHost = (serverId: string, change: Change) => edit((current) => withHost(current, serverId, change));

  function changeAppearance(serverId: string, appearance: Partial<HostAppearance>): Promise<void> {
    const change = (current: readonly HostProfile[]) =>
      withHost(current, serverId, (host) => ({ ...host, appearance: { ...host.appearance, ...appearance } }));
    return inTurn(async () => {
      await readSavedHosts();
      const before = hosts;
      const changed = change(before);
      await registry.write(changed);
      if (hosts === before) setHosts(changed);
      else await edit(change); // Another change came meanwhile, and must not be undone.
    });
  }

  async function removeHost(serverId: string): Promise<void> {
    await beforeRemoval(serverId);
    await edit((current) => current.filter((host) => host.serverId !== serverId));
  }

  const renameHost = (serverId: string, label: string) => updateHost(serverId, (host) => ({ ...host, label }));

  /** Takes in a way to a daemon that has said who it is. Every host that is added comes through here. */
  async function upsertHostConnection(added: NewConnection): Promise<HostProfile> {
    await whenReady();
    const { takenFrom, existingClient: _, ...learnt } = added;
    const serverId = learnt.serverId.trim();
    const profiles = takenFrom
      ? withHost(hosts, takenFrom, (host) => withoutConnection(host, learnt.connection.id) ?? host)
      : hosts;
    const changed = upsertHostConnectionInProfiles({ ...learnt, profiles });
    setHosts(changed, { ...added, serverId });
    persistInBackground(serverId);
    const profile = changed.find((host) => host.serverId === serverId);
    if (!profile) throw new Error(`Host ${learnt.serverId} was not inserted`);
    return profile;
  }

  return {
    readSavedHosts,
    followOtherTabs,
    upsertHostConnection,
    updateHost,
    renameHost,
    removeHost,

    /** Gives a new list whenever anything in it has changed. */
    getHosts: () => hosts,

    /** Whether the saved hosts have been looked for. */
    getHostRegistryStatus: () => status,
    isHostRegistryLoaded: () => status === "ready",

    /** Tells of changes of the list and of its status, and of the connection that a change has brought. */
    subscribeHostList: (listener: (added: NewConnection | undefined) => void) => listeners.add(listener),
    emitHostList: () => listeners.call(undefined),

    /** Without a text the host has none any more. Connections that were refused are tried again. */
    setHostPassword: (serverId: string, password?: string | null) =>
      updateHost(serverId, (host) => ({ ...host, password: password || undefined })),

    setHostColor: (serverId: string, color: HostColor) => changeAppearance(serverId, { color }),

    setHostBadgeDisplay: (serverId: string, badgeDisplay: HostBadgeDisplay | null) =>
      changeAppearance(serverId, { badgeDisplay }),

    /** With its last connection the host goes too. */
    removeConnection: async (serverId: string, connectionId: string): Promise<void> => {
      const host = hosts.find((each) => each.serverId === serverId);
      if (host && !withoutConnection(host, connectionId)) return removeHost(serverId);
      await updateHost(serverId, (current) => withoutConnection(current, connectionId) ?? current);
    },

    /** A host that a link has brought is named by its id until it tells its own name. */
    adoptHostname(serverId: string, hostname: string | null | undefined): void {
      const isNameless = hosts.some((host) => host.serverId === serverId && host.label === serverId);
      if (!isNameless || !hostname) return;
      renameHost(serverId, hostname).catch((error: unknown) => {
        console.error("[HostRuntime] Failed to persist a host's name", error);
      });
    },

    /** A host that was saved under a placeholder has told its own id. */
    changeServerId(placeholderId: string, serverId: string): void {
      setHosts(withHost(hosts, placeholderId, (host) => ({ ...host, serverId })));
      persistInBackground();
    },
  };
}
