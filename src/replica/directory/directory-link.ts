import { createDeferred } from "@/base/deferred";
import type { DaemonClient } from "@/client/daemon-client";
import type { SessionState } from "@/session/session-state";
import { sessionStore } from "@/session/session-store";

/** Which connection of which of a host's clients something belongs to. */
export interface ConnectionSource {
  clientGeneration: number;
  connectionEpoch: number;
}

/** The work was for a connection that is gone, or newer work has taken its place. It is no failure to report. */
export class DirectoryRefreshSupersededError extends Error {
  override readonly name = "DirectoryRefreshSupersededError";
}

/** One connection to a host, for the work that is done on it: what outlives the connection must write nothing. */
export class DirectoryLink {
  readonly serverId: string;
  readonly client: DaemonClient;
  readonly #clientGeneration: number;
  readonly #ended = createDeferred<never>();
  #isOpen = true;

  constructor(serverId: string, client: DaemonClient, { clientGeneration }: ConnectionSource) {
    this.serverId = serverId;
    this.client = client;
    this.#clientGeneration = clientGeneration;
  }

  get isOpen(): boolean {
    return this.#isOpen;
  }

  /** The host's session, while it is about this very connection. */
  get session(): SessionState | undefined {
    const session = sessionStore.getState().sessions.get(this.serverId);
    const isSame = session?.client === this.client && session.clientGeneration === this.#clientGeneration;
    return this.#isOpen && isSame ? session : undefined;
  }

  end(): void {
    this.#isOpen = false;
    this.#ended.reject(new DirectoryRefreshSupersededError("connection no longer current"));
  }

  /** Fails as soon as the connection is gone, rather than when the work has noticed. */
  whileOpen<Result>(work: Promise<Result>): Promise<Result> {
    return Promise.race([work, this.#ended.promise]);
  }

  /** The session may learn of the connection later than we do. */
  async waitForSession(isReady: (session: SessionState) => boolean): Promise<void> {
    const ready = createDeferred();
    const check = () => {
      if (this.session && isReady(this.session)) ready.resolve();
    };
    const stop = sessionStore.subscribe(check);
    check();
    try {
      await this.whileOpen(ready.promise);
    } finally {
      stop();
    }
  }
}
