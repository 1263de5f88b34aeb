import { waitForFirstScreens } from "@/base/fetch-order";
import { confirmDialog } from "@/device/confirm-dialog";
import { i18n } from "@/i18n/i18n";
import type { ConnectionOfferV2 } from "@/protocol/connection-offer";
import { normalizeHostPort, shouldUseTlsForDefaultHostedRelay } from "../addresses/endpoint";
import { parseOfferConnectionUrl } from "../addresses/pairing-link";
import type { SshTarget } from "../addresses/ssh-target";
import { getConnectionAuthFailureReason } from "../clients/connection-probe";
import type { HostRuntimeDeps } from "../clients/host-runtime-deps";
import { toActiveConnection } from "../connection/connection-machine";
import { defaultHostAppearance } from "../hosts/host-appearance";
import {
  connectionFromListen,
  createHostConnection,
  createRemoteSshHostConnection,
  type HostConnection,
} from "../hosts/host-connection";
import { defaultLifecycle, type HostProfile } from "../hosts/host-profile";
import { hostHasConnection, upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";
import type { HostRuntimes } from "./host-runtimes";
import type { NewConnection, SavedHosts } from "./saved-hosts";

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

type FoundConnection = NameAndPassword & { connection: HostConnection; timeoutMs?: number };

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

/** What is left of a name that comes with a link: as anybody can write one, it must not put words into a question. */
const shortenLinksName = (name = ""): string => name.replaceAll(/[^\p{L}\p{Nd}._-]/gu, "").slice(0, 40);

/** The end of an address says whose it is. */
const shortenAddress = (address: string): string => (address.length > 80 ? `…${address.slice(-80)}` : address);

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

/** The ways of adding a host to the list. */
export function createHostAdditions(
  { getHosts, readSavedHosts, upsertHostConnection }: SavedHosts,
  { getSnapshot }: Pick<HostRuntimes, "getSnapshot">,
  deps: Pick<HostRuntimeDeps, "connectToDaemon">,
) {
  /** Ids from outside can have blanks around them, which a host is saved without. */
  const findHost = (serverId: string) => getHosts().find((host) => host.serverId === serverId.trim());

  /**
   * Any daemon can claim the id of a saved host. Once its address is saved as one more way to that host, it is sent the
   * host's password, so the person is asked first.
   */
  async function isJoiningAccepted(serverId: string, connection: HostConnection): Promise<boolean> {
    const saved = findHost(serverId);
    if (!saved || hostHasConnection(saved, connection)) return true;
    const names = { host: saved.label, address: toActiveConnection(connection).endpoint };
    return confirmDialog({
      title: i18n.t("pairing.sameHost.title", names),
      message: i18n.t("pairing.sameHost.message", names),
      confirmLabel: i18n.t("pairing.sameHost.confirm"),
      cancelLabel: i18n.t("common.actions.cancel"),
    });
  }

  /** Nobody has named this one. Anyone with an account on this machine can have a daemon answer there. */
  async function isFoundAccepted(serverId: string, connection: HostConnection): Promise<boolean> {
    await waitForFirstScreens(); // A browser's question stops the whole page.
    if (findHost(serverId)) return isJoiningAccepted(serverId, connection);
    return confirmDialog({
      title: i18n.t("pairing.foundHere.title"),
      message: i18n.t("pairing.foundHere.message", { address: toActiveConnection(connection).endpoint }),
      confirmLabel: i18n.t("pairing.foundHere.confirm"),
      cancelLabel: i18n.t("common.actions.cancel"),
    });
  }

  /**
   * Fails, and saves nothing, when no daemon answers there. The one that does keeps the connection. Null when
   * `isAccepted` says no to it.
   */
  async function probeAndUpsert(
    { connection, label, password, timeoutMs }: FoundConnection,
    isAccepted: typeof isJoiningAccepted,
  ): Promise<ProbedConnectionResult | null> {
    if (connection.type === "relay") throw new Error("Cannot probe a relay connection without a server id.");
    const host = createProbeProfile({ serverId: "", label: label ?? connection.id, password, connection });
    const { client, serverId, hostname } = await deps.connectToDaemon({ host, connection, timeoutMs });
    if (!(await isAccepted(serverId, connection))) {
      await client.close().catch(() => {}); // The line is gone either way.
      return null;
    }
    const name = label ?? hostname ?? undefined;
    const learnt = { serverId, label: name, password, connection, existingClient: client };
    // An address that has passed to another daemon takes none of the old one's other addresses along.
    const takenFrom = getHosts().find((each) => each !== findHost(serverId) && hostHasConnection(each, connection));
    const profile = await upsertHostConnection({ ...learnt, takenFrom: takenFrom?.serverId });
    return { profile, serverId, hostname };
  }

  /** For an address that a person names: they are asked before it becomes one more of a saved host. */
  const addByAddress = (found: FoundConnection) => probeAndUpsert(found, isJoiningAccepted);

  async function upsertConnectionFromOffer(
    offer: ConnectionOfferV2,
    label = offer.hostname,
    password?: string,
  ): Promise<HostProfile> {
    const connection = createOfferedConnection(offer);
    return upsertHostConnection({ serverId: offer.serverId, label, password, connection });
  }

  async function upsertConnectionFromOfferUrl(url: string, label?: string, password?: string): Promise<HostProfile> {
    const link = parseOfferConnectionUrl(url);
    return upsertConnectionFromOffer(link.offer, label, password ?? link.password);
  }

  function bringsOtherKey({ serverId, daemonPublicKeyB64 }: ConnectionOfferV2): boolean {
    const saved = findHost(serverId);
    if (!saved) return false;
    return saved.connections.every(
      (connection) => connection.type !== "relay" || connection.daemonPublicKeyB64 !== daemonPublicKeyB64,
    );
  }

  async function isLinkAccepted(url: string): Promise<boolean> {
    const { offer, password } = parseOfferConnectionUrl(url);
    const { serverId, hostname } = offer;
    await readSavedHosts(); // The link may have started the app.
    const profiles = getHosts();
    const connection = createOfferedConnection(offer);
    if (upsertHostConnectionInProfiles({ profiles, serverId, password, connection }) === profiles) return true;
    const saved = findHost(serverId);
    const names = {
      host: saved?.label ?? (shortenLinksName(hostname) || shortenLinksName(serverId)),
      relay: shortenAddress(toActiveConnection(connection).endpoint),
    };
    return confirmDialog({
      title: i18n.t("pairing.openedLink.title"),
      message: saved ? i18n.t("pairing.openedLink.changesHost", names) : i18n.t("pairing.openedLink.newHost", names),
      confirmLabel: i18n.t("pairing.openedLink.confirm"),
      cancelLabel: i18n.t("common.actions.cancel"),
    });
  }

  /**
   * Fails, and saves nothing, unless the daemon that the link names answers. Null when the link brings another key for a
   * saved host, and the person says that it is not theirs: the host's password would go to whoever holds that key.
   */
  async function probeAndUpsertConnectionFromOfferUrl(
    url: string,
    givenPassword?: string,
  ): Promise<ProbedConnectionResult | null> {
    const { offer, ...link } = parseOfferConnectionUrl(url);
    const password = givenPassword ?? link.password;
    const connection = createOfferedConnection(offer);
    const { serverId } = offer;
    const host = createProbeProfile({ serverId, label: serverId, password, connection });
    const daemon = await deps.connectToDaemon({ host, connection });
    await daemon.client.close().catch(() => {}); // The line is gone either way.
    if (daemon.serverId !== serverId) throw new Error("Another host answers than the one that the link names.");
    if (bringsOtherKey(offer) && !(await isLinkAccepted(url))) return null;
    const profile = await upsertConnectionFromOffer(offer, daemon.hostname ?? undefined, password);
    return { profile, serverId, hostname: daemon.hostname };
  }

  return {
    /** For a daemon that the app's own page or its build names. */
    probeAndUpsertConnection: (found: FoundConnection) => probeAndUpsert(found, async () => true),

    /** For what the app finds by itself: the person is asked first. Null after a no. */
    offerFoundConnection: (found: FoundConnection) => probeAndUpsert(found, isFoundAccepted),

    upsertConnectionFromOffer,
    upsertConnectionFromOfferUrl,
    probeAndUpsertConnectionFromOfferUrl,

    async upsertDirectConnection(host: Omit<NewConnection, "connection"> & DirectAddress): Promise<HostProfile> {
      const { serverId, label, password, existingClient } = host;
      const connection = createDirectConnection(host);
      return upsertHostConnection({ serverId, label, password: password?.trim(), connection, existingClient });
    },

    probeAndUpsertDirectConnection: async ({ label, password, ...address }: NameAndPassword & DirectAddress) =>
      addByAddress({ label, password: password?.trim(), connection: createDirectConnection(address) }),

    probeAndUpsertRemoteSshConnection: async ({ label, ...target }: SshTarget & { label?: string }) =>
      addByAddress({ label, connection: createRemoteSshHostConnection(target) }),

    async upsertRelayConnection(host: NameAndPassword & { serverId: string } & RelayAddress): Promise<HostProfile> {
      const { serverId, label, password } = host;
      return upsertHostConnection({ serverId, label, password, connection: createRelayConnection(host) });
    },

    /** For the desktop shell, which knows the daemon that it has started. */
    async upsertConnectionFromListen(daemon: { listenAddress: string; serverId: string; hostname?: string | null }) {
      const { listenAddress, serverId, hostname } = daemon;
      const connection = connectionFromListen(listenAddress);
      if (!connection) throw new Error(`Unsupported listen address: ${listenAddress}`);
      if (!serverId.trim()) throw new Error("Desktop daemon did not return a server id.");
      return upsertHostConnection({ serverId, label: hostname ?? undefined, connection });
    },

    /**
     * Takes in the daemon that answers where a host should be. A host that is reached in no other way becomes that
     * daemon, with the name that it has here. Fails when no daemon answers there any more. Null when that daemon says
     * that it is another saved host, and the person says no to that.
     */
    acceptOtherDaemon: async (serverId: string): Promise<HostProfile | null> => {
      const host = findHost(serverId);
      const connectionId = getSnapshot(serverId)?.otherDaemon?.connectionId;
      const connection = host?.connections.find(({ id }) => id === connectionId);
      if (!host || !connection) throw new Error("No other daemon answers there");
      const { client, hostname, ...daemon } = await deps.connectToDaemon({ host, connection });
      if (!(await isJoiningAccepted(daemon.serverId, connection))) {
        await client.close().catch(() => {});
        return null;
      }
      return upsertHostConnection({
        serverId: daemon.serverId,
        label: hostname ?? undefined,
        password: host.password,
        connection,
        existingClient: client,
        takenFrom: serverId,
      });
    },

    /**
     * Adds the host that a link names. One from outside the app ("openProject") changes the saved hosts only when the
     * person says so: any page can open such a link, and a host that is added gets to run its plugins in the app.
     */
    async importConnectionLink(url: string, intent: ConnectionLinkIntent): Promise<ConnectionLinkImportResult> {
      if (intent === "openProject") {
        if (!(await isLinkAccepted(url))) return { status: "declined" };
        const { serverId } = await upsertConnectionFromOfferUrl(url);
        return { status: "connected", serverId };
      }
      try {
        const daemon = await probeAndUpsertConnectionFromOfferUrl(url);
        return daemon ? { status: "connected", serverId: daemon.serverId } : { status: "declined" };
      } catch (error) {
        if (getConnectionAuthFailureReason(error)) return { status: "password_required" };
        throw error;
      }
    },
  };
}
