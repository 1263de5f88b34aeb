import { createServer, request as forward, type IncomingMessage, type Server } from "node:http";
import { connect, type AddressInfo } from "node:net";
import { pipeline, type Duplex } from "node:stream";

/**
 * Gives services addresses that can be remembered: "page.main.localhost", which every browser takes for this machine. It
 * listens on loopback only, and knows no other names, so that no page from elsewhere gets through.
 */
export class ServiceProxy {
  readonly #ports = new Map<string, number>();
  #server: Promise<Server> | undefined;

  /** Gives the name back, with a number in it where another service has the same. */
  add(wanted: string, port: number): string {
    let name = wanted;
    for (let number = 2; this.#ports.has(name); number += 1) name = wanted.replace(".", `-${number}.`);
    this.#ports.set(name, port);
    return name;
  }

  remove(name: string): void {
    this.#ports.delete(name);
  }

  /** Whether a service has the port already. */
  leadsTo(port: number): boolean {
    return [...this.#ports.values()].includes(port);
  }

  async describeUrl(name: string): Promise<string> {
    this.#server ??= this.#listen();
    const { port } = (await this.#server).address() as AddressInfo;
    return `http://${name}:${port}`;
  }

  async close(): Promise<void> {
    const server = await this.#server;
    server?.closeAllConnections();
    server?.close();
  }

  #listen(): Promise<Server> {
    const server = createServer((request, response) => {
      const port = this.#findPort(request);
      if (port === undefined) {
        response.writeHead(404).end("No service has this address.");
        return;
      }
      const { method, url: path, headers } = request;
      const forwarded = forward({ host: "localhost", port, method, path, headers }, (answer) => {
        response.writeHead(answer.statusCode ?? 502, answer.headers).flushHeaders(); // News may be long in coming.
        // A service that ends in the middle of its answer takes the page's line along, so that the page asks again.
        pipeline(answer, response, () => {});
      });
      forwarded.on("error", () => {
        if (response.headersSent) response.destroy();
        else response.writeHead(502).end("The service does not answer.");
      });
      response.on("close", () => forwarded.destroy());
      request.pipe(forwarded);
    });
    // Pages that reload by themselves keep a socket open.
    server.on("upgrade", (request, socket, head) => this.#connect(request, socket, head));
    return new Promise((resolve, reject) => {
      server.on("error", reject).listen(0, "127.0.0.1", () => resolve(server));
    });
  }

  #connect(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const { method, url, rawHeaders } = request;
    const port = this.#findPort(request);
    if (port === undefined) {
      socket.destroy();
      return;
    }
    const service = connect({ host: "localhost", port }, () => {
      const lines = rawHeaders.flatMap((name, index) => (index % 2 ? [] : `${name}: ${rawHeaders[index + 1]}`));
      service.write([`${method} ${url} HTTP/1.1`, ...lines, "", ""].join("\r\n"));
      service.write(head);
      service.pipe(socket).pipe(service);
    });
    service.on("error", () => socket.destroy());
    socket.on("error", () => service.destroy());
  }

  #findPort({ headers }: Pick<IncomingMessage, "headers">): number | undefined {
    return this.#ports.get(headers.host?.replace(/:\d+$/, "") ?? "");
  }
}
