import { afterAll, vi } from "vitest";
import { Listeners } from "../../src/base/listeners.ts";
import type { DaemonClientLogger } from "../../src/client/client-log.ts";
import { DaemonClient } from "../../src/client/daemon-client.ts";
import type { DaemonClientConfig } from "../../src/client/daemon-client-config.ts";
import type { DaemonTransport, DaemonTransportOptions } from "../../src/client/transport/daemon-transport.ts";
import type { ServerFeatures } from "../../src/protocol/server-info.ts";

type SentMessage = { type: string; requestId: string } & Record<string, unknown>;

/** One line to a daemon that says only what the test tells it to, and keeps what the client sent. */
export class FakeLine implements DaemonTransport {
  readonly options: DaemonTransportOptions;
  readonly frames: { type: string; message?: SentMessage }[] = [];
  readonly binaryFrames: Uint8Array[] = [];
  closedWith: [code?: number, reason?: string] | undefined;
  /** Called with every session message as it is sent. */
  onRequest: (message: SentMessage) => void = () => {};
  readonly #opened = new Listeners();
  readonly #closed = new Listeners<unknown>();
  readonly #failed = new Listeners<unknown>();
  readonly #messages = new Listeners<unknown>();

  constructor(options: DaemonTransportOptions) {
    this.options = options;
  }

  send(frame: string | Uint8Array): void {
    if (typeof frame !== "string") return void this.binaryFrames.push(frame);
    const sent = JSON.parse(frame) as FakeLine["frames"][number];
    this.frames.push(sent);
    if (sent.message) this.onRequest(sent.message);
  }

  close(...how: [code?: number, reason?: string]): void {
    this.closedWith = how;
  }

  onOpen = (callback: () => void) => this.#opened.add(callback);
  onClose = (callback: (event: unknown) => void) => this.#closed.add(callback);
  onError = (callback: (event: unknown) => void) => this.#failed.add(callback);
  onMessage = (callback: (data: unknown) => void) => this.#messages.add(callback);

  open = () => this.#opened.call();
  drop = (reason = "") => this.#closed.call({ reason });
  fail = (message?: string) => this.#failed.call({ message });
  receive = (data: unknown) => this.#messages.call(data);

  say(message: object): void {
    this.receive(JSON.stringify({ type: "session", message }));
  }

  /** Has the daemon answer every request from now on with this. */
  answer(type: string, payload: object): void {
    this.onRequest = ({ requestId }) => this.say({ type, payload: { requestId, ...payload } });
  }

  introduce(features: ServerFeatures = { ownedSubscriptions: true }): void {
    this.open();
    this.say({ type: "status", payload: { status: "server_info", serverId: "host", features } });
  }

  /** The session messages of one type, or all of them. */
  sent(type?: string): SentMessage[] {
    return this.frames.flatMap(({ message }) => (message && (!type || message.type === type) ? [message] : []));
  }
}

const logLine = () => vi.fn<DaemonClientLogger["info"]>();
export const createTestLogger = () => ({ debug: logLine(), info: logLine(), warn: logLine(), error: logLine() });

const clients: DaemonClient[] = [];
// Nobody answers their pings: they would give their lines up while another file is tested, and its run would fail.
afterAll(async () => {
  for (const client of clients) await client.close();
});

/** A client whose every attempt to connect gets a line of its own. Nothing is connected yet. It ends with the file. */
export function createTestClient(config: Partial<DaemonClientConfig> = {}) {
  const lines: FakeLine[] = [];
  const logger = createTestLogger();
  const client = new DaemonClient({
    url: "ws://host:6767/ws",
    clientId: "device",
    logger,
    transportFactory(options) {
      lines.push(new FakeLine(options));
      return lines.at(-1)!;
    },
    ...config,
  });
  clients.push(client);
  return { client, lines, logger, line: () => lines.at(-1)! };
}

export function createConnectedClient(config?: Partial<DaemonClientConfig>, features?: ServerFeatures) {
  const made = createTestClient(config);
  void made.client.connect();
  made.line().introduce(features);
  return { ...made, line: made.line() };
}
