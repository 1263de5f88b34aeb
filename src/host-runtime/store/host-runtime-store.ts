import { z } from "zod";
import { readValidatedString, type KeyValueStore } from "@/base/key-value-store";
import type { SecretStore } from "@/base/secret-store";
import { confirmDialog } from "@/device/confirm-dialog";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { keyValueStore } from "@/device/key-value-store";
import { secretStore } from "@/device/secret-store";
import { i18n } from "@/i18n/i18n";
import type { ConnectionOfferV2 } from "@/protocol/connection-offer";
import { createReplicaRowStore } from "@/replica/cache/create-replica-row-store";
import { ReplicaCache } from "@/replica/cache/replica-cache";
import type { ReplicaRowStore } from "@/replica/cache/row-store";
import { revokePushNotifications } from "@/replica/notifications/push-notifications";
import { normalizeHostPort, shouldUseTlsForDefaultHostedRelay } from "../addresses/endpoint";
import { parseOfferConnectionUrl } from "../addresses/pairing-link";
import type { SshTarget } from "../addresses/ssh-target";
import { getConnectionAuthFailureReason } from "../clients/connection-probe";
import { createDefaultDeps, type HostRuntimeDeps, type HostRuntimePorts } from "../clients/host-runtime-deps";
import {
  connectionFromListen,
  createHostConnection,
  createRemoteSshHostConnection,
  type HostConnection,
} from "../hosts/host-connection";
import { defaultHostAppearance } from "../hosts/host-appearance";
import { defaultLifecycle, type HostProfile } from "../hosts/host-profile";
import { desktopDaemonTransport } from "../desktop-daemon/desktop-daemon-transport";
import { upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";
import { findLocalDaemon } from "./find-local-daemon";
import type { HostRuntimeCallbacks } from "./host-runtimes";
import { readInitialDaemonConnectionHint, type InitialDaemonConnectionHint } from "./initial-connection-hint";
import { SavedHosts, type NewConnection } from "./saved-hosts";

/** What is left out is the app's own. */
export interface HostRuntimeStoreOptions {
  deps?: HostRuntimeDeps & { readInitialConnectionHint?: () => InitialDaemonConnectionHint | null };
  /** What the shell brings from higher floors. */
  ports?: HostRuntimePorts & HostRuntimeCallbacks;
  storage?: KeyValueStore;
  credentials?: SecretStore;
  replicaRowStore?: ReplicaRowStore;
  revokePushNotifications?: typeof revokePushNotifications;
}

interface DirectAddress {
  /** Host and port, as typed. */
  endpoint: string;
  useTls?: boolean | undefined;
}

interface RelayAddress {
  relayEndpoint: string;
  useTls?: boolean | undefined;
  daemonPublicKeyB64: string;
}

type NameAndPassword = Pick<NewConnection, "label" | "password">;

export interface ProbedConnectionResult {
  profile: HostProfile;
  serverId: string;
  hostname: string | null;
}

/** Who has brought the link: something outside the app, or the person, on one of two screens. */
export type ConnectionLinkIntent = "openProject" | "hostSettings" | "hostRoot";

export type ConnectionLinkImportResult =
  | { status: "connected"; serverId: string }
  | { status: "password_required" }
  /** Asked whether the link is theirs, the person said no. */
  | { status: "declined" };

function createDirectConnection({ endpoint, useTls = false }: DirectAddress): HostConnection {
  return createHostConnection({ type: "directTcp", endpoint: normalizeHostPort(endpoint), useTls });
}

function createRelayConnection({ relayEndpoint, useTls, daemonPublicKeyB64: key }: RelayAddress): HostConnection {
  if (!key.trim()) throw new Error("daemonPublicKeyB64 is required");
  return createHostConnection({
    type: "relay",
    relayEndpoint: normalizeHostPort(relayEndpoint),
    ...(useTls !== undefined && { useTls }),
    daemonPublicKeyB64: key.trim(),
  });
}

function createOfferedConnection({ relay, daemonPublicKeyB64 }: ConnectionOfferV2): HostConnection {
  const { endpoint: relayEndpoint, useTls = shouldUseTlsForDefaultHostedRelay(relayEndpoint) } = relay;
  return createRelayConnection({ relayEndpoint, useTls, daemonPublicKeyB64 });
}

/** The app's saved hosts, all that runs for them, and the ways of adding one. Screens read it through its hooks. */
export class HostRuntimeStore extends SavedHosts {
  readonly #storage: KeyValueStore;
  readonly #readHint: () => InitialDaemonConnectionHint | null;
  #registryStatus: "loading" | "ready" = "loading";
  #isRegistryLoaded = false;
  #hasBooted = false;
  #booting: Promise<void> | undefined;

  constructor(options: HostRuntimeStoreOptions = {}) {
    const { ports = {}, storage = keyValueStore } = options;
    super({
      deps: options.deps ?? createDefaultDeps({ desktopTransport: desktopDaemonTransport, ...ports }),
      callbacks: ports,
      replicaCache: new ReplicaCache(options.replicaRowStore ?? createReplicaRowStore()),
      revokePushNotifications: options.revokePushNotifications ?? revokePushNotifications,
      credentials: options.credentials ?? secretStore,
      storage,
    });
    this.#storage = storage;
    this.#readHint = options.deps?.readInitialConnectionHint ?? readInitialDaemonConnectionHint;
  }

  getHostRegistryStatus(): "loading" | "ready" {
    return this.#registryStatus;
  }

  isHostRegistryLoaded(): boolean {
    return this.#isRegistryLoaded;
  }

  /** While it is false, a daemon may still be found that nobody has named. */
  hasBooted(): boolean {
    return this.#hasBooted;
  }

  /** Loads the saved hosts, then looks for a daemon that is not saved yet. Never fails; only the first call counts. */
  boot(): Promise<void> {
    this.#booting ??= this.#boot().finally(() => {
      this.#hasBooted = true;
      this.emitHostList();
    });
    return this.#booting;
  }

  async #boot(): Promise<void> {
    try {
      await this.readSavedHosts();
    } catch (error) {
      console.error("[HostRuntime] Failed to load host registry from storage", error);
    }
    this.#registryStatus = "ready";
    this.emitHostList();
    this.#isRegistryLoaded = true;
    this.emitHostList();

    // Whoever steers the app from outside brings the hosts, and the desktop shell starts a daemon of its own.
    const isSteered = readValidatedString(this.#storage, "@ruvak:e2e", z.string().min(1)).catch(() => true);
    if ((await isSteered) || isDesktopShellRuntime()) return;
    await findLocalDaemon(this, this.#readHint());
  }

  async upsertDirectConnection(host: Omit<NewConnection, "connection"> & DirectAddress): Promise<HostProfile> {
    const { serverId, label, password, existingClient } = host;
    const connection = createDirectConnection(host);
    return this.upsertHostConnection({ serverId, label, password: password?.trim(), connection, existingClient });
  }

  async probeAndUpsertDirectConnection(host: NameAndPassword & DirectAddress): Promise<ProbedConnectionResult> {
    const { label, password } = host;
    const connection = createDirectConnection(host);
    return this.probeAndUpsertConnection({ label, password: password?.trim(), connection });
  }

  async probeAndUpsertRemoteSshConnection({
    label,
    ...target
  }: SshTarget & { label?: string }): Promise<ProbedConnectionResult> {
    return this.probeAndUpsertConnection({ label, connection: createRemoteSshHostConnection(target) });
  }

  /** Fails, and saves nothing, when no daemon answers there. The one that does keeps the connection. */
  async probeAndUpsertConnection({
    connection,
    label,
    password,
    timeoutMs,
  }: NameAndPassword & { connection: HostConnection; timeoutMs?: number }): Promise<ProbedConnectionResult> {
    if (connection.type === "relay") throw new Error("Cannot probe a relay connection without a server id.");
    const host = createProbeProfile({ serverId: "", label: label ?? connection.id, password, connection });
    const { client, serverId, hostname } = await this.deps.connectToDaemon({ host, connection, timeoutMs });
    const name = label ?? hostname ?? undefined;
    const profile = await this.upsertHostConnection({
      serverId,
      label: name,
      password,
      connection,
      existingClient: client,
    });
    return { profile, serverId, hostname };
  }

  /**
   * Takes in the daemon that answers where a host should be. A host that is reached in no other way becomes that daemon,
   * with the name that it has here. Fails when nobody answers there any more.
   */
  async acceptOtherDaemon(serverId: string): Promise<HostProfile> {
    const host = this.getHosts().find((each) => each.serverId === serverId);
    const connectionId = this.getSnapshot(serverId)?.otherDaemon?.connectionId;
    const connection = host?.connections.find(({ id }) => id === connectionId);
    if (!host || !connection) throw new Error("No other daemon answers there");
    const { password } = host;
    const { client, hostname, ...daemon } = await this.deps.connectToDaemon({ host, connection });
    return this.upsertHostConnection({
      serverId: daemon.serverId,
      label: hostname ?? undefined,
      password,
      connection,
      existingClient: client,
      takenFrom: serverId,
    });
  }

  /** For the desktop shell, which knows the daemon that it has started. */
  async upsertConnectionFromListen(daemon: {
    listenAddress: string;
    serverId: string;
    hostname?: string | null;
  }): Promise<HostProfile> {
    const { listenAddress, serverId, hostname } = daemon;
    const connection = connectionFromListen(listenAddress);
    if (!connection) throw new Error(`Unsupported listen address: ${listenAddress}`);
    if (!serverId.trim()) throw new Error("Desktop daemon did not return a server id.");
    return this.upsertHostConnection({ serverId, label: hostname ?? undefined, connection });
  }

  async upsertRelayConnection(
    host: Omit<NewConnection, "connection" | "existingClient"> & RelayAddress,
  ): Promise<HostProfile> {
    const { serverId, label, password } = host;
    return this.upsertHostConnection({ serverId, label, password, connection: createRelayConnection(host) });
  }

  async upsertConnectionFromOffer(offer: ConnectionOfferV2, label?: string, password?: string): Promise<HostProfile> {
    const connection = createOfferedConnection(offer);
    return this.upsertHostConnection({
      serverId: offer.serverId,
      label: label ?? offer.hostname,
      password,
      connection,
    });
  }

  async upsertConnectionFromOfferUrl(url: string, label?: string, password?: string): Promise<HostProfile> {
    const link = parseOfferConnectionUrl(url);
    return this.upsertConnectionFromOffer(link.offer, label, password ?? link.password);
  }

  /**
   * Fails, and saves nothing, unless the daemon that the link names answers. Null when the link brings another key for a
   * saved host, and the person says that it is not theirs: the host's password would go to whoever holds that key.
   */
  async probeAndUpsertConnectionFromOfferUrl(
    url: string,
    givenPassword?: string,
  ): Promise<ProbedConnectionResult | null> {
    const { offer, ...link } = parseOfferConnectionUrl(url);
    const password = givenPassword ?? link.password;
    const connection = createOfferedConnection(offer);
    const { serverId } = offer;
    const host = createProbeProfile({ serverId, label: serverId, password, connection });
    const daemon = await this.deps.connectToDaemon({ host, connection });
    await daemon.client.close().catch(() => {}); // It is gone either way.
    if (daemon.serverId !== serverId) throw new Error("Another host answers than the one that the link names.");
    if (this.#bringsOtherKey(offer) && !(await this.#isLinkAccepted(url))) return null;
    const profile = await this.upsertConnectionFromOffer(offer, daemon.hostname ?? undefined, password);
    return { profile, serverId, hostname: daemon.hostname };
  }

  /**
   * Adds the host that a link names. One from outside the app ("openProject") changes the saved hosts only when the
   * person says so: any page can open such a link, and a host that is added gets to run its plugins in the app.
   */
  async importConnectionLink(url: string, intent: ConnectionLinkIntent): Promise<ConnectionLinkImportResult> {
    if (intent === "openProject") {
      if (!(await this.#isLinkAccepted(url))) return { status: "declined" };
      const { serverId } = await this.upsertConnectionFromOfferUrl(url);
      return { status: "connected", serverId };
    }
    try {
      const daemon = await this.probeAndUpsertConnectionFromOfferUrl(url);
      return daemon ? { status: "connected", serverId: daemon.serverId } : { status: "declined" };
    } catch (error) {
      if (getConnectionAuthFailureReason(error)) return { status: "password_required" };
      throw error;
    }
  }

  #bringsOtherKey({ serverId, daemonPublicKeyB64 }: ConnectionOfferV2): boolean {
    const saved = this.getHosts().find((host) => host.serverId === serverId);
    if (!saved) return false;
    return saved.connections.every(
      (connection) => connection.type !== "relay" || connection.daemonPublicKeyB64 !== daemonPublicKeyB64,
    );
  }

  async #isLinkAccepted(url: string): Promise<boolean> {
    const { offer, password } = parseOfferConnectionUrl(url);
    const { serverId, relay } = offer;
    await this.readSavedHosts(); // The link may have started the app.
    const profiles = this.getHosts();
    const connection = createOfferedConnection(offer);
    if (upsertHostConnectionInProfiles({ profiles, serverId, password, connection }) === profiles) return true;
    const saved = profiles.find((host) => host.serverId === serverId);
    const names = { host: saved?.label ?? serverId, relay: relay.endpoint };
    return confirmDialog({
      title: i18n.t("pairing.openedLink.title"),
      message: saved ? i18n.t("pairing.openedLink.changesHost", names) : i18n.t("pairing.openedLink.newHost", names),
      confirmLabel: i18n.t("pairing.openedLink.confirm"),
      cancelLabel: i18n.t("common.actions.cancel"),
    });
  }
}

/** Whom to ask for, while nothing is saved yet. */
function createProbeProfile(host: Omit<NewConnection, "existingClient">): HostProfile {
  const { connection, password } = host;
  const never = new Date(0).toISOString();
  return {
    serverId: host.serverId,
    ...(password && { password }),
    label: host.label ?? host.serverId,
    appearance: defaultHostAppearance(),
    lifecycle: defaultLifecycle(),
    connections: [connection],
    preferredConnectionId: connection.id,
    createdAt: never,
    updatedAt: never,
  };
}
