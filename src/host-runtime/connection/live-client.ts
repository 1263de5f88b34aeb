import { createDeferred } from "@/base/deferred";
import type { DaemonConnectionState } from "@/client/connection/connection-state";
import type { DaemonClient } from "@/client/daemon-client";
import type { HostConnection } from "../hosts/host-connection";

/** The client that a host is reached with, and what lasts as long as it does. Once released it tells nothing more. */
export class LiveClient {
  readonly client: DaemonClient;
  readonly connection: HostConnection;
  readonly #released = createDeferred();
  readonly #endings: (() => void)[] = [];
  #isReleased = false;

  constructor(client: DaemonClient, connection: HostConnection) {
    this.client = client;
    this.connection = connection;
  }

  /** Is over as well when it is released, since a client that was closed need not settle its `connect`. */
  async connect(): Promise<void> {
    await Promise.race([this.client.connect(), this.#released.promise]);
  }

  /** Has a client that is not connected try at once, and one that is prove it. Resolves when an attempt has ended. */
  async retry(): Promise<void> {
    this.client.ensureConnected({ verify: true });
    const ended = createDeferred();
    const stop = this.client.subscribeConnectionStatus(({ status }) => status !== "connecting" && ended.resolve());
    await Promise.race([ended.promise, this.#released.promise]);
    stop();
  }

  /** Mounts what belongs to the client, and tells how its connection stands from now on. */
  follow(mountHandlers: () => (() => void) | undefined, receiveState: (state: DaemonConnectionState) => void): void {
    if (this.#isReleased) return;
    const unmountHandlers = mountHandlers();
    if (unmountHandlers) this.#endings.push(unmountHandlers);
    this.#endings.unshift(
      this.client.subscribeConnectionStatus((state) => {
        if (!this.#isReleased) receiveState(state);
      }),
    );
  }

  /** Leaves the client open: to close it is up to the caller. */
  release(): void {
    this.#isReleased = true;
    this.#released.resolve();
    for (const end of this.#endings.splice(0)) end();
  }
}
