import { toErrorMessage } from "@/base/error-message";
import { Listeners } from "@/base/listeners";
import { connectionFromListen } from "../hosts/host-connection";
import { startDesktopDaemon, type DesktopDaemonStatus } from "./desktop-daemon-commands";

/** Where the daemon is registered once it runs. */
export interface SavedHosts {
  getHosts(): readonly { serverId: string }[];
  upsertConnectionFromListen(daemon: {
    listenAddress: string;
    serverId: string;
    hostname: string | null;
  }): Promise<unknown>;
}

export type DaemonStartResult = { ok: true } | { ok: false; error: string };

/** A decision, or what takes one. */
export type ShouldStart = boolean | (() => boolean | Promise<boolean>);

/** Saves the daemon among the hosts, unless it is there already. Rejects only when it cannot be saved. */
export async function upsertDesktopDaemonConnection(
  hosts: SavedHosts,
  status: Pick<DesktopDaemonStatus, "serverId" | "listen" | "hostname">,
): Promise<DaemonStartResult> {
  const serverId = status.serverId.trim();
  if (!serverId) return { ok: false, error: "Desktop daemon did not return a server id." };
  if (hosts.getHosts().some((host) => host.serverId === serverId)) return { ok: true };
  const listenAddress = status.listen?.trim();
  if (!listenAddress) return { ok: false, error: "Desktop daemon did not return a listen address." };
  if (!connectionFromListen(listenAddress)) {
    return { ok: false, error: `Desktop daemon returned an unsupported listen address: ${listenAddress}` };
  }
  await hosts.upsertConnectionFromListen({ listenAddress, serverId, hostname: status.hostname });
  return { ok: true };
}

/** Has the desktop shell start its daemon, and says whether that is under way and how it last failed. */
export class DaemonStartService {
  readonly #store: SavedHosts;
  readonly #startDaemon: () => Promise<DesktopDaemonStatus>;
  readonly #listeners = new Listeners();
  #lastError: string | null = null;
  #inFlightCount = 0;

  constructor(options: { store: SavedHosts; startDesktopDaemon?: () => Promise<DesktopDaemonStatus> }) {
    this.#store = options.store;
    this.#startDaemon = options.startDesktopDaemon ?? startDesktopDaemon;
  }

  /** The message of the last failure, until the next request begins. */
  readonly getLastError = (): string | null => this.#lastError;
  /** True from the moment of a request, while it is still being decided. */
  readonly isRunning = (): boolean => this.#inFlightCount > 0;
  readonly subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener);

  start(): Promise<DaemonStartResult> {
    return this.startIfEnabled({ shouldStart: true });
  }

  /** Never rejects. Requests may overlap: each asks the shell for itself. */
  async startIfEnabled({ shouldStart }: { shouldStart: ShouldStart }): Promise<DaemonStartResult> {
    this.#inFlightCount += 1;
    this.#lastError = null;
    this.#listeners.call();
    const result = await this.#run(shouldStart);
    this.#inFlightCount -= 1;
    if (!result.ok) this.#lastError = result.error;
    this.#listeners.call();
    return result;
  }

  async #run(shouldStart: ShouldStart): Promise<DaemonStartResult> {
    try {
      if (!(typeof shouldStart === "boolean" ? shouldStart : await shouldStart())) return { ok: true };
    } catch (error) {
      return { ok: false, error: `Failed to evaluate desktop daemon settings: ${toErrorMessage(error)}` };
    }
    try {
      return await upsertDesktopDaemonConnection(this.#store, await this.#startDaemon());
    } catch (error) {
      return { ok: false, error: toErrorMessage(error) };
    }
  }
}

const key = "__ruvakDaemonStartService";
const held = globalThis as { [key]?: DaemonStartService };

/** The one of the process, made at the first call. A module that is loaded anew finds it again. */
export function getDaemonStartService(options: { store: SavedHosts }): DaemonStartService {
  return (held[key] ??= new DaemonStartService(options));
}
