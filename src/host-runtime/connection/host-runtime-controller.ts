import { dequal } from "dequal";
import { toErrorMessage } from "@/base/error-message";
import { createSerialQueue } from "@/base/serial-queue";
import type { DaemonConnectionState } from "@/client/connection/connection-state";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonAuthenticationError, getDaemonAuthFailureReason, type DaemonAuthFailureReason } from "@/client/errors";
import type { ServerInfoStatusPayload } from "@/protocol/server-info";
import { closeQuietly, closeWhenAnswered } from "../clients/close-client";
import { DaemonConnectionTestError, getConnectionAuthFailureReason } from "../clients/connection-probe";
import type { HostRuntimeDeps } from "../clients/host-runtime-deps";
import type { HostConnection } from "../hosts/host-connection";
import { isPlaceholderServerId, type HostProfile } from "../hosts/host-profile";
import { FasterConnection, selectBestConnection } from "./connection-choice";
import { toActiveConnection } from "./connection-machine";
import { isHostRuntimeConnected, type ConnectionProbeResult, type OtherDaemon } from "./host-runtime-snapshot";
import { HostRuntimeState } from "./host-runtime-state";
import { LiveClient } from "./live-client";
import { PROBE_PERIOD_MS, ProbeSchedule } from "./probe-schedule";

const LATENCY_TIMEOUT_MS = 5000;

const pending: ConnectionProbeResult = { status: "pending", latencyMs: null };
const unavailable: ConnectionProbeResult = { status: "unavailable", latencyMs: null };

/** A connection to make live, with a client that is connected over it already. */
export interface ConnectionHandover {
  connectionId: string;
  existingClient: DaemonClient;
}

interface StartOptions {
  initialConnection?: ConnectionHandover;
  autoProbe?: boolean;
}

/** One look at every connection that is due. */
interface ProbeCycle {
  /** Answers are dealt with one at a time, so that only one connection goes live. */
  takeTurn: ReturnType<typeof createSerialQueue>;
  authFailureReason?: DaemonAuthFailureReason;
  isIncompatible: boolean;
}

/**
 * Keeps one host connected: tries all ways to its daemon, goes live with the first that answers, moves to one that
 * proves faster and away from one that fails.
 *
 * Nothing that waits is ever cancelled. It finds out afterwards that it has been overtaken, when `#switchRequest`,
 * `#live` or `#cycle` is no longer its own; then it changes nothing and closes the client that only it holds.
 */
export class HostRuntimeController extends HostRuntimeState {
  #host: HostProfile;
  readonly #deps: HostRuntimeDeps;
  readonly #onReconcileServerId: ((placeholderId: string, serverId: string) => void) | undefined;

  #live: LiveClient | null = null;
  /** The last switch that was begun. */
  #switchRequest: object | null = null;
  /** The last probe cycle that was begun, as long as it counts. */
  #cycle: ProbeCycle | null = null;
  #runningCycle: Promise<void> | null = null;
  #isStarted = false;
  #timer: ReturnType<typeof setInterval> | undefined;
  #clientId: Promise<string> | undefined;

  readonly #schedule = new ProbeSchedule();
  readonly #faster = new FasterConnection();
  /** Connections whose daemon refused the password: left alone until there is another one. */
  readonly #refused = new Set<string>();

  /** With `onReconcileServerId`, a host that was saved before its daemon was known takes the daemon's id. */
  constructor(
    host: HostProfile,
    deps: HostRuntimeDeps,
    onReconcileServerId?: (placeholderId: string, serverId: string) => void,
  ) {
    super(host.serverId);
    this.#host = host;
    this.#deps = deps;
    this.#onReconcileServerId = onReconcileServerId;
  }

  /** Resolves when every connection has been tried once. Without `autoProbe` it is left at that. */
  async start({ initialConnection, autoProbe = true }: StartOptions = {}): Promise<void> {
    if (this.#isStarted) return;
    this.#isStarted = true;
    if (autoProbe) this.#timer = setInterval(() => void this.runProbeCycleNow(), PROBE_PERIOD_MS);
    this.#schedule.track(this.#host.connections);
    if (initialConnection) await this.activateConnection(initialConnection);
    await this.runProbeCycleNow();
  }

  async stop(): Promise<void> {
    this.#isStarted = false;
    clearInterval(this.#timer);
    this.#cycle = null;
    this.#switchRequest = null;
    const client = this.#releaseLiveClient();
    if (client) await closeQuietly(client);
    this.applyConnectionEvent({ type: "stopped" }, { client: null });
  }

  /** Takes the new record of the same host. What has changed in the connection in use, or the password, reconnects it. */
  async updateHost(host: HostProfile): Promise<void> {
    const { activeConnectionId } = this.getSnapshot();
    const before = findConnectionById(this.#host, activeConnectionId);
    const active = findConnectionById(host, activeConnectionId);
    // Entered once more, the same may be right by now: the host was restarted with it.
    const isRefused = this.getSnapshot().authFailureReason !== null;
    const hasNewPassword = host.password !== this.#host.password || (isRefused && host !== this.#host);
    const isOutdated = hasNewPassword || !dequal(before, active);
    this.#host = host;
    this.#schedule.track(host.connections);

    if (isOutdated) this.#schedule.makeAllDue();
    if (hasNewPassword) {
      this.#cycle = null;
      this.#refused.clear();
      this.applyConnectionEvent({ type: "new_password" }, { authFailureReason: null });
    }
    if (isOutdated && before && active) await this.#switchTo(active);
    // What it finds out with the old password counts no more, but it still has to end.
    if (hasNewPassword) await this.#runningCycle;
    await this.runProbeCycleNow();
  }

  adoptReconciledServerId(serverId: string): void {
    this.#host = { ...this.#host, serverId };
    this.changeServerId(serverId);
  }

  /** Makes a connection of the host the live one. Closes the client when that is not to be. */
  async activateConnection({ connectionId, existingClient }: ConnectionHandover): Promise<void> {
    const connection = findConnectionById(this.#host, connectionId);
    const isTaken = connection && (await this.#switchTo(connection, existingClient));
    if (!isTaken) await closeQuietly(existingClient);
  }

  /** Tries at once all that would wait for its turn, unless the host is online. Resolves when that has worked or failed. */
  async retryNow(): Promise<void> {
    const retried = this.#live?.retry();
    if (!isHostRuntimeConnected(this.getSnapshot())) {
      await this.#runningCycle; // This cycle may have begun before the host could answer, so another one follows.
      this.#schedule.makeAllDue();
    }
    await Promise.all([retried, this.runProbeCycleNow()]);
  }

  /** Tries the connections that are due, or joins a try that is under way. */
  runProbeCycleNow(): Promise<void> {
    this.#runningCycle ??= this.#runProbeCycle().finally(() => {
      this.#runningCycle = null;
    });
    return this.#runningCycle;
  }

  async #runProbeCycle(): Promise<void> {
    if (!this.#isStarted) return;
    const cycle: ProbeCycle = { takeTurn: createSerialQueue(), isIncompatible: false };
    this.#cycle = cycle;
    const { connections } = this.#host;
    const { otherDaemon } = this.getSnapshot();
    // Nobody looks there any more, and would find it gone.
    if (otherDaemon && !findConnectionById(this.#host, otherDaemon.connectionId)) {
      this.updateSnapshot({ otherDaemon: null });
    }
    if (connections.length === 0) {
      return this.applyConnectionEvent({ type: "no_connections" }, { probeByConnectionId: new Map() });
    }
    const { activeConnectionId, probeByConnectionId } = this.getSnapshot();
    const isOnline = isHostRuntimeConnected(this.getSnapshot());
    const due = connections.filter(
      ({ id }) => !this.#refused.has(id) && this.#schedule.isDue(id, { isOnline, isActive: id === activeConnectionId }),
    );
    if (due.length === 0) return;

    const probes = new Map(probeByConnectionId);
    for (const { id } of due) {
      this.#schedule.markProbed(id);
      const isInUse = isOnline && id === activeConnectionId;
      if (!isInUse || probes.get(id)?.status !== "available") probes.set(id, pending);
    }
    this.updateSnapshot({ probeByConnectionId: probes });
    await Promise.all(due.map((connection) => this.#probe(connection, cycle)));
    if (this.#cycle === cycle) await this.#chooseConnection(cycle);
  }

  /** Measures how long the daemon takes to answer over one connection, and goes live with it if no other works. */
  async #probe(connection: HostConnection, cycle: ProbeCycle, takesOver = false): Promise<void> {
    const { id } = connection;
    const isCurrent = () => this.#cycle === cycle;
    const { activeConnectionId, client: liveClient } = this.getSnapshot();
    /** The client that this probe has made, until it goes live. */
    let newClient: DaemonClient | null = null;
    let otherDaemon: OtherDaemon | null = null;
    try {
      let client = id === activeConnectionId ? liveClient : null;
      if (client && !isHostRuntimeConnected(this.getSnapshot())) throw new Error("The line is lost");
      if (!client) {
        const daemon = await this.#deps.connectToDaemon({ host: this.#host, connection });
        client = newClient = daemon.client;
        if (!isCurrent()) return;
        if (!this.#isOwnDaemon(daemon.serverId)) {
          otherDaemon = { connectionId: id, serverId: daemon.serverId, hostname: daemon.hostname };
          throw new Error(`Another daemon answers there: ${daemon.serverId}`);
        }
        const isLive = await cycle.takeTurn(async () => {
          const isWanted = isCurrent() && (takesOver || this.#needsConnection());
          return isWanted && this.#switchTo(connection, daemon.client, cycle);
        });
        if (isLive) newClient = null;
      }
      const latencyMs =
        client.getLastLivenessRttMs() ?? (await client.measureLatency({ timeoutMs: LATENCY_TIMEOUT_MS }));
      if (isCurrent()) this.updateSnapshot(this.#withProbe(id, { status: "available", latencyMs }));
    } catch (error) {
      if (!isCurrent()) return;
      const reason = getConnectionAuthFailureReason(error);
      if (reason) {
        this.#refused.add(id);
        cycle.authFailureReason = reason;
      }
      cycle.isIncompatible ||= error instanceof DaemonConnectionTestError && error.isIncompatible;
      this.updateSnapshot(this.#withProbe(id, unavailable));
    } finally {
      if (isCurrent() && (otherDaemon || this.getSnapshot().otherDaemon?.connectionId === id)) {
        this.updateSnapshot({ otherDaemon });
      }
      if (newClient) await closeQuietly(newClient);
    }
  }

  /** A host that was saved before its daemon was known takes the id of the first that answers. */
  #isOwnDaemon(serverId: string): boolean {
    const { serverId: expected } = this.#host;
    if (serverId === expected) return true;
    if (!isPlaceholderServerId(expected) || !this.#onReconcileServerId) return false;
    this.#onReconcileServerId(expected, serverId);
    return true;
  }

  /** Draws the conclusion when all have answered or failed. */
  async #chooseConnection(cycle: ProbeCycle): Promise<void> {
    const { activeConnectionId, probeByConnectionId } = this.getSnapshot();
    const candidates = this.#host.connections.filter(({ id }) => !this.#refused.has(id));
    const best = selectBestConnection({ candidates, probeByConnectionId });

    if (this.#needsConnection()) {
      this.#faster.reset();
      const { authFailureReason, isIncompatible } = cycle;
      if (best) {
        await this.#probe(best, cycle, true);
      } else if (authFailureReason && !(this.#live && findConnectionById(this.#host, activeConnectionId))) {
        const { message } = new DaemonAuthenticationError(authFailureReason);
        this.applyConnectionEvent({ type: "connect_failed", message }, { authFailureReason });
      } else if (!this.getClient()) {
        this.applyConnectionEvent({ type: "no_answer" }, { isIncompatible }); // A client tells of its state itself.
      }
      return;
    }
    const latencyOf = (id: string | null) => probeByConnectionId.get(id ?? "")?.latencyMs ?? Infinity;
    const activeMs = latencyOf(activeConnectionId);
    if (!best || activeMs === Infinity) return;
    if (this.#faster.count(best.id, activeMs - latencyOf(best.id))) await this.#probe(best, cycle, true);
  }

  /** True while there is no connection in use, or the one there is does not work. */
  #needsConnection(): boolean {
    const { activeConnectionId, probeByConnectionId } = this.getSnapshot();
    const active = findConnectionById(this.#host, activeConnectionId);
    return (
      !this.#live ||
      !active ||
      this.#refused.has(active.id) ||
      probeByConnectionId.get(active.id)?.status === "unavailable"
    );
  }

  #withProbe(id: string, result: ConnectionProbeResult) {
    return { probeByConnectionId: new Map(this.getSnapshot().probeByConnectionId).set(id, result) };
  }

  /** Makes a connection the live one, over this client or a new one. Says whether it took the client. */
  async #switchTo(connection: HostConnection, existingClient?: DaemonClient, cycle?: ProbeCycle): Promise<boolean> {
    const request = (this.#switchRequest = {});
    let client: DaemonClient;
    try {
      const clientId = await this.#resolveClientId();
      if (this.#switchRequest !== request || (cycle && this.#cycle !== cycle)) return false;
      // The connection may have been removed or edited while it was tried.
      if (!dequal(findConnectionById(this.#host, connection.id), connection)) return false;
      const runtimeGeneration = this.getSnapshot().clientGeneration + 1;
      client = existingClient ?? this.#deps.createClient({ host: this.#host, connection, clientId, runtimeGeneration });
    } catch (error) {
      if (this.#switchRequest === request) this.markStartupError(toErrorMessage(error));
      return false;
    }

    const previous = this.#releaseLiveClient();
    if (previous) closeWhenAnswered(previous);
    client.setReconnectEnabled(true);
    const live = new LiveClient(client, connection);
    this.#live = live;
    this.applyConnectionEvent(
      { type: "select_connection", connectionId: connection.id, connection: toActiveConnection(connection) },
      { client: null },
    );
    try {
      if (!existingClient) await live.connect();
      live.follow(
        () => this.#deps.mountClientHandlers?.({ client, host: this.#host, connection }),
        (state) => this.#receiveState(live, state),
      );
    } catch (error) {
      await this.#giveUp(live, error);
    }
    return true;
  }

  /** What the first look-up gave, or why it failed, holds for as long as the controller lives. */
  #resolveClientId(): Promise<string> {
    this.#clientId ??= this.#deps.getClientId().catch((error: unknown) => {
      throw new Error(`Failed to resolve client id: ${toErrorMessage(error)}`, { cause: error });
    });
    return this.#clientId;
  }

  #receiveState(live: LiveClient, state: DaemonConnectionState): void {
    const { client, connection } = live;
    const { authFailureReason, isIncompatible, lastError } = client;
    if (authFailureReason) {
      void this.#giveUp(live, new DaemonAuthenticationError(authFailureReason));
      return;
    }
    const isOnline = state.status === "connected";
    const serverInfo = isOnline ? client.getLastServerInfoMessage() : null;
    if (serverInfo && !this.#isOwnDaemon(serverInfo.serverId)) return this.#leaveOtherDaemon(live, serverInfo);
    const isBack = isOnline && this.#needsConnection();
    if (isOnline) this.#refused.delete(connection.id);
    // The line is lost: perhaps another connection works.
    else if (isHostRuntimeConnected(this.getSnapshot())) this.#schedule.makeAllDue();
    this.applyConnectionEvent(
      { type: "client_state", state, lastError },
      {
        client,
        authFailureReason: null,
        // An attempt begins without knowing.
        ...(state.status !== "connecting" && { isIncompatible }),
        ...(isBack && this.#withProbe(connection.id, pending)),
      },
    );
  }

  /** The daemon was replaced while the line was lost: nothing that is held of the host is true of this one. */
  #leaveOtherDaemon({ client, connection }: LiveClient, { serverId, hostname }: ServerInfoStatusPayload): void {
    this.#releaseLiveClient();
    void closeQuietly(client);
    this.applyConnectionEvent(
      { type: "client_state", state: { status: "disposed" }, lastError: null },
      {
        client: null,
        otherDaemon: { connectionId: connection.id, serverId, hostname },
        ...this.#withProbe(connection.id, unavailable),
      },
    );
  }

  /** The live client cannot connect, and would not by trying again. */
  async #giveUp(live: LiveClient, error: unknown): Promise<void> {
    if (this.#live !== live) return;
    this.#releaseLiveClient();
    const { id } = live.connection;
    const authFailureReason = getDaemonAuthFailureReason(error);
    if (authFailureReason) {
      this.#refused.add(id);
      this.#schedule.makeAllDue();
    }
    this.applyConnectionEvent(
      { type: "connect_failed", message: toErrorMessage(error) },
      { client: null, authFailureReason, ...(authFailureReason && this.#withProbe(id, unavailable)) },
    );
    await closeQuietly(live.client);
    if (authFailureReason) void this.runProbeCycleNow();
  }

  #releaseLiveClient(): DaemonClient | undefined {
    const live = this.#live;
    this.#live = null;
    live?.release();
    return live?.client;
  }
}

function findConnectionById(host: HostProfile, connectionId: string | null): HostConnection | undefined {
  return host.connections.find(({ id }) => id === connectionId);
}
