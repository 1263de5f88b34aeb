/** In bytes. */
interface Limits {
  ofOne: number;
  /** Of all sockets of one home or machine together. */
  ofNetwork?: number;
  ofAll: number;
}

interface Socket {
  terminate(): unknown;
}

interface Held {
  bytes: number;
  network: string;
}

/** Keeps small what lies in memory for others. Who has too much there is hung up on. */
export class HeldBytes {
  readonly #limits: Limits;
  readonly #held = new Map<Socket, Held>();
  readonly #networks = new Map<string, number>();
  #sum = 0;

  constructor(limits: Limits) {
    this.#limits = limits;
  }

  set(socket: Socket, bytes: number, network = ""): void {
    const { ofOne, ofNetwork = Infinity, ofAll } = this.#limits;
    const ofThese = this.#change(socket, { bytes, network });
    if (bytes > ofOne) this.#hangUp(socket);
    else if (ofThese > ofNetwork) this.#hangUp(this.#findLargest(network));
    else if (this.#sum > ofAll) {
      const [largest] = [...this.#networks].reduce((most, each) => (each[1] > most[1] ? each : most));
      this.#hangUp(this.#findLargest(largest));
    }
  }

  /** To be called when it is gone, or counts elsewhere from now on. */
  release(socket: Socket): void {
    const held = this.#held.get(socket);
    if (held) this.#change(socket, { ...held, bytes: 0 });
    this.#held.delete(socket);
  }

  /** Gives what its network has by now. */
  #change(socket: Socket, held: Held): number {
    const difference = held.bytes - (this.#held.get(socket)?.bytes ?? 0);
    const ofNetwork = (this.#networks.get(held.network) ?? 0) + difference;
    this.#held.set(socket, held);
    if (ofNetwork === 0) this.#networks.delete(held.network);
    else this.#networks.set(held.network, ofNetwork);
    this.#sum += difference;
    return ofNetwork;
  }

  #hangUp(socket: Socket): void {
    this.release(socket);
    socket.terminate();
  }

  #findLargest(network: string): Socket {
    const inNetwork = [...this.#held].filter(([, held]) => held.network === network);
    return inNetwork.reduce((largest, each) => (each[1].bytes > largest[1].bytes ? each : largest))[0];
  }
}
