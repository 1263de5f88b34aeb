import { createDeferred, type Deferred } from "../../base/deferred.ts";
import { isRecord } from "../../base/is-record.ts";
import { newId } from "../../base/random.ts";
import type { CreationSnapshot } from "../../protocol/creation-records.ts";
import { hostSupportsFeature } from "../../protocol/server-info.ts";
import type { ClientCore } from "../client-core.ts";
import { asError, DaemonConnectionError, RequestNotSentError } from "../errors.ts";
import type { PayloadOf, RequestOf } from "../message-types.ts";
import type { ObservedSubscription } from "../subscriptions/observed-subscription.ts";
import type { CreationObserver, ResolvedAgentOptions, WorkspaceCreateOptions } from "./creation-options.ts";
import { createLegacyCreations } from "./legacy-creations.ts";

/** What came of a creation. An `error` in it is the daemon's refusal. */
export type CreationResult = Partial<Omit<PayloadOf<"workspace.create.response">, "agent" | "error">> &
  Pick<CreationSnapshot, "error"> & { agent?: CreationSnapshot["agent"] | null };

type CreationRequest = RequestOf<"agent.create.request" | "workspace.create.request"> & {
  idempotencyKey: string;
  requestId?: string | undefined;
  onEvent?: CreationObserver | undefined;
  signal?: AbortSignal | undefined;
};

interface Creation {
  kind: CreationSnapshot["kind"];
  idempotencyKey: string;
  /** Null for one that an earlier client asked for: it is only followed. */
  request: CreationRequest | null;
  result: Deferred<CreationResult>;
  observers: Set<CreationObserver>;
  /** Whether the daemon can tell later what became of it. Not before it has said what it can do. */
  isRecoverable: boolean;
  snapshot?: CreationSnapshot;
  /** Asks what became of it. Only after a connection was lost before the daemon had answered. */
  recovery?: ObservedSubscription<PayloadOf<"creation.subscribe.response">>;
}

/**
 * Makes agents and workspaces once, over a connection that may go at any moment. A request with the key of a creation
 * under way joins it. A creation whose answer was lost with the connection waits for the next one, and learns there
 * what has become of it.
 */
export class CreationClient {
  readonly #core: ClientCore;
  readonly #legacy: ReturnType<typeof createLegacyCreations>;
  /** The creations that are under way. */
  readonly #creations = new Map<string, Creation>();

  constructor(core: ClientCore) {
    this.#core = core;
    this.#legacy = createLegacyCreations(core);
  }

  createAgent(options: ResolvedAgentOptions): Promise<CreationResult> {
    const idempotencyKey = options.idempotencyKey ?? newId();
    const request = { ...options, type: "agent.create.request" as const, idempotencyKey, subscribe: true };
    return this.#start("agent", request, () => this.#legacy.createAgent(options));
  }

  createWorkspace(options: WorkspaceCreateOptions<ResolvedAgentOptions>): Promise<CreationResult> {
    const idempotencyKey = options.idempotencyKey ?? newId();
    const request = { ...options, type: "workspace.create.request" as const, idempotencyKey, subscribe: true };
    return this.#start("workspace", request, () =>
      this.#legacy.createWorkspace(request, (creation) => this.receive(creation)),
    );
  }

  /**
   * What came of a creation that an earlier client asked for, once that is known. Makes nothing: the result is empty when
   * the daemon has never heard of it. Only for daemons that keep an account of what they make.
   */
  find(kind: Creation["kind"], idempotencyKey: string): Promise<CreationResult> {
    const joined = this.#creations.get(identify(kind, idempotencyKey));
    if (joined) return joined.result.promise;
    const found = createDeferred<CreationResult>();
    const observers = new Set<CreationObserver>();
    const creation: Creation = { kind, idempotencyKey, request: null, result: found, observers, isRecoverable: true };
    this.#creations.set(identify(kind, idempotencyKey), creation);
    this.#recover(creation);
    return found.promise;
  }

  /** News of a creation, whichever way it came. */
  receive(snapshot: CreationSnapshot): void {
    const creation = this.#creations.get(identify(snapshot.kind, snapshot.idempotencyKey));
    if (!creation) return;
    const known = creation.snapshot?.revision ?? -1;
    if (snapshot.revision < known) return;
    if (snapshot.revision > known) {
      creation.snapshot = snapshot;
      for (const observer of creation.observers) this.#tell(observer, snapshot);
    }
    const { phase, agent, workspace, setupSkippedReason, error, errorCode } = snapshot;
    if (!creation.recovery || (phase !== "completed" && phase !== "failed")) return;
    this.#finish(creation, { agent, workspace, creation: snapshot, setupSkippedReason, error, errorCode });
  }

  /** A connection is ready again. */
  reconnect(): void {
    for (const creation of this.#creations.values()) {
      if (creation.isRecoverable && !creation.recovery) this.#recover(creation);
    }
  }

  close(): void {
    for (const creation of this.#creations.values())
      this.#fail(creation, new DaemonConnectionError("Daemon client closed"));
  }

  #start(
    kind: Creation["kind"],
    request: CreationRequest,
    createLegacy: () => Promise<CreationResult>,
  ): Promise<CreationResult> {
    const { idempotencyKey, onEvent, signal } = request;
    const key = identify(kind, idempotencyKey);
    const joined = this.#creations.get(key);
    if (joined) {
      const isSame = joined.request !== null && describe(joined.request) === describe(request);
      if (!isSame) return Promise.reject(new Error(`${kind}_request_key_conflict`));
      if (onEvent) joined.observers.add(onEvent);
      if (onEvent && joined.snapshot) this.#tell(onEvent, joined.snapshot);
      return joined.result.promise;
    }
    const observers = new Set(onEvent ? [onEvent] : []);
    const result = createDeferred<CreationResult>();
    const creation: Creation = { kind, idempotencyKey, request, result, observers, isRecoverable: false };
    this.#creations.set(key, creation);
    const giveUp = () => this.#fail(creation, signal?.reason ?? new Error("Creation given up"));
    if (signal?.aborted) giveUp();
    else signal?.addEventListener("abort", giveUp);
    const create = () => {
      if (this.#creations.get(key) !== creation) return result.promise; // Given up before the host has heard of it.
      creation.isRecoverable = hostSupportsFeature(this.#core.connection.serverInfo, "creationLifecycle");
      return creation.isRecoverable ? this.#submit(request) : createLegacy();
    };
    void this.#run(creation, this.#core.connection.readyTransport ? create : () => this.#whenReady().then(create));
    return creation.result.promise;
  }

  async #whenReady(): Promise<void> {
    try {
      await this.#core.requests.whenConnected(() => {});
    } catch (error) {
      throw new RequestNotSentError(asError(error).message);
    }
  }

  async #run(creation: Creation, create: () => Promise<CreationResult>): Promise<void> {
    try {
      this.#finish(creation, await create());
    } catch (error) {
      if (!creation.isRecoverable || !isConnectionLost(error)) this.#fail(creation, error);
    }
  }

  async #submit(request: CreationRequest): Promise<CreationResult> {
    const { requestId } = request;
    const options = { message: request, requestId, timeout: 0 };
    const answer = await this.#core.requests.sendNamespacedCorrelatedSessionRequest(options);
    if (answer.creation) this.receive(answer.creation);
    return answer;
  }

  /** Lasts until the creation is settled: later losses of the connection start the subscription again by themselves. */
  #recover(creation: Creation): void {
    const { kind, idempotencyKey, request } = creation;
    creation.recovery = this.#core.subscriptions.observe("creation.subscribe.response", {
      type: "creation.subscribe.request",
      kind,
      idempotencyKey,
    });
    creation.recovery.subscribe({
      snapshot: ({ snapshot }) => {
        if (snapshot) return this.receive(snapshot);
        if (!request) return this.#finish(creation, { error: null });
        // The request never reached the daemon, or the daemon has restarted and counts its news from the beginning.
        delete creation.snapshot;
        return void this.#run(creation, () => this.#submit(request));
      },
      update: (message) => {
        if (message.type === "agent.create.update" || message.type === "workspace.create.update") {
          this.receive(message.payload);
        }
      },
      error: (error) => {
        // The daemon may well go on with the creation: the next connection tells.
        if (!isConnectionLost(error)) this.#fail(creation, error);
      },
    });
  }

  #finish(creation: Creation, result: CreationResult): void {
    creation.result.resolve(result);
    this.#forget(creation);
  }

  #fail(creation: Creation, error: unknown): void {
    creation.result.reject(asError(error));
    this.#forget(creation);
  }

  #forget(creation: Creation): void {
    const key = identify(creation.kind, creation.idempotencyKey);
    if (this.#creations.get(key) !== creation) return;
    this.#creations.delete(key);
    creation.recovery?.release().catch(() => {}); // What fails here has ended the connection.
  }

  #tell(observer: CreationObserver, snapshot: CreationSnapshot): void {
    try {
      observer(snapshot);
    } catch (error) {
      this.#core.logger.error({ err: error }, "Creation listener failed");
    }
  }
}

function identify(kind: Creation["kind"], idempotencyKey: string): string {
  return JSON.stringify([kind, idempotencyKey]);
}

/** The same text for the same creation, whatever the order of its keys and the id of the request. */
function describe(request: CreationRequest): string {
  return JSON.stringify({ ...request, requestId: undefined, signal: undefined }, (_key, value: unknown) =>
    isRecord(value) ? Object.fromEntries(Object.entries(value).toSorted(([a], [b]) => (a < b ? -1 : 1))) : value,
  );
}

function isConnectionLost(error: unknown): boolean {
  return error instanceof DaemonConnectionError && error.code === "DAEMON_CONNECTION_LOST";
}
