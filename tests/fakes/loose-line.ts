import { once } from "node:events";
import { connect, createServer, type AddressInfo, type Server, type Socket } from "node:net";

interface Ends {
  client: Socket;
  daemon: Socket;
}

/** The way to a daemon on this machine, with the faults of a real network. */
export class LooseLine {
  readonly #lines = new Set<Ends>();
  readonly #server: Server;
  /** The ends whose data is held back. */
  #held: (keyof Ends)[] = [];

  static async open(daemonPort: number): Promise<LooseLine> {
    const line = new LooseLine(daemonPort);
    line.#server.listen(0, "127.0.0.1");
    await once(line.#server, "listening");
    return line;
  }

  private constructor(daemonPort: number) {
    this.#server = createServer((client) => this.#join({ client, daemon: connect(daemonPort, "127.0.0.1") }));
  }

  get port(): number {
    return (this.#server.address() as AddressInfo).port;
  }

  /** What is on its way is lost. */
  cut(): void {
    for (const { client, daemon } of this.#lines) {
      client.destroy();
      daemon.destroy();
    }
  }

  /** From now on nothing that these say arrives. It comes later, unless the line is cut before. */
  hold(...held: (keyof Ends)[]): void {
    this.#held = held;
    for (const ends of this.#lines) this.#holdBack(ends);
  }

  close(): void {
    this.#server.close();
    this.cut();
  }

  #join(ends: Ends): void {
    const { client, daemon } = ends;
    this.#lines.add(ends);
    for (const [from, to] of [
      [client, daemon],
      [daemon, client],
    ] as const) {
      from.on("data", (data) => to.write(data));
      from.on("error", () => {}); // Its end follows.
      from.on("close", () => {
        to.destroy();
        this.#lines.delete(ends);
      });
    }
    this.#holdBack(ends);
  }

  #holdBack(ends: Ends): void {
    for (const end of ["client", "daemon"] as const) {
      if (this.#held.includes(end)) ends[end].pause();
      else ends[end].resume();
    }
  }
}
