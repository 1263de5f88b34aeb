/** In bytes. Several times what a client says before it is answered. */
const mostOfOne = 16 * 1024;
const mostOfAll = 16 * 1024 * 1024;

interface Socket {
  terminate(): unknown;
}

/** Keeps small what lies in memory for those who have no partner yet. Who sends too much is hung up on. */
export class HeldBytes {
  readonly #held = new Map<Socket, number>();
  #sum = 0;

  add(socket: Socket, bytes: number): void {
    const held = (this.#held.get(socket) ?? 0) + bytes;
    this.#held.set(socket, held);
    this.#sum += bytes;
    if (held > mostOfOne) this.#hangUp(socket);
    else if (this.#sum > mostOfAll) this.#hangUp(this.#findLargest());
  }

  /** To be called when it has a partner, or is gone. */
  release(socket: Socket): void {
    this.#sum -= this.#held.get(socket) ?? 0;
    this.#held.delete(socket);
  }

  #hangUp(socket: Socket): void {
    this.release(socket);
    socket.terminate();
  }

  #findLargest(): Socket {
    return [...this.#held].reduce((largest, each) => (each[1] > largest[1] ? each : largest))[0];
  }
}
