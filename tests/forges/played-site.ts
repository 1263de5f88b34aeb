import { once } from "node:events";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as sleep } from "node:timers/promises";

export interface PlayedRequest {
  method: string;
  /** As it was sent, with its query. */
  url: string;
  /** The site that was meant: programs can be told to ask another server. */
  host: string;
  token: string;
  body: unknown;
}

export interface PlayedAnswer {
  status?: number;
  headers?: Record<string, string>;
  /** Text is sent as it is, all else as JSON. */
  body?: unknown;
}

/**
 * What goes wrong with the requests whose method and address, such as "PUT /api/v4/projects/1", match. Those in GraphQL have
 * the name of what they ask behind that.
 */
export interface PlayedFault {
  on: RegExp;
  /** How often; without it always. */
  times?: number;
  /** In milliseconds, before anything is done. */
  delay?: number;
  /** What happens elsewhere before this request is heard. */
  before?: () => unknown;
  /** Given in place of doing what was asked. */
  answer?: PlayedAnswer;
  /** It is done, and nobody hears of it. */
  isLost?: boolean;
}

/** A forge's server on this machine, which remembers what it was asked. */
export class PlayedSite {
  readonly requests: PlayedRequest[] = [];
  readonly faults: PlayedFault[] = [];
  readonly #server: Server;

  constructor(answer: (request: PlayedRequest) => PlayedAnswer | Promise<PlayedAnswer>) {
    this.#server = createServer((incoming, response) => {
      this.#serve(incoming, response, answer).catch((error: unknown) => {
        console.error("[PlayedSite]", error);
        send(response, { status: 500, body: { message: String(error) } });
      });
    });
  }

  /** On a port of its own, or on the socket with this path. Gives the host and port. */
  async listen(socket?: string): Promise<string> {
    if (socket) this.#server.listen(socket);
    else this.#server.listen(0, "127.0.0.1");
    await once(this.#server, "listening");
    return socket ?? `127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  async close(): Promise<void> {
    this.#server.closeAllConnections();
    await new Promise((resolve) => this.#server.close(resolve));
  }

  async #serve(
    incoming: IncomingMessage,
    response: ServerResponse,
    answer: (request: PlayedRequest) => PlayedAnswer | Promise<PlayedAnswer>,
  ): Promise<void> {
    const request = await readRequest(incoming);
    this.requests.push(request);
    const [, name = ""] = /(?:query|mutation) (\w+)/.exec((request.body as { query?: string })?.query ?? "") ?? [];
    const line = `${request.method} ${request.url} ${name}`.trimEnd();
    const fault = this.faults.find(({ on, times = 1 }) => times > 0 && on.test(line));
    if (fault?.times) fault.times -= 1;
    if (fault?.delay) await sleep(fault.delay);
    await fault?.before?.();
    const given = fault?.answer ?? (await answer(request));
    if (fault?.isLost) incoming.socket.destroy();
    else send(response, given);
  }
}

async function readRequest(incoming: IncomingMessage): Promise<PlayedRequest> {
  const { method = "GET", url = "/", headers } = incoming;
  const chunks: Buffer[] = [];
  for await (const chunk of incoming) chunks.push(chunk as Buffer);
  const text = Buffer.concat(chunks).toString();
  const token = headers.authorization ?? String(headers["private-token"] ?? "");
  return {
    method,
    url,
    host: headers.host ?? "",
    token: token.replace(/^(token|Bearer) /, ""),
    body: text ? JSON.parse(text) : undefined,
  };
}

function send(response: ServerResponse, { status = 200, headers, body }: PlayedAnswer): void {
  const isText = typeof body === "string";
  response.writeHead(status, { "content-type": isText ? "text/plain" : "application/json", ...headers });
  response.end(isText ? body : body === undefined ? "" : JSON.stringify(body));
}
