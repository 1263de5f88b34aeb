import { WebSocket } from "ws";
import { LRUCache } from "../../src/base/lru-cache.ts";
import type { LineMemory } from "./line-memory.ts";

/** How long a daemon may take to show that its line is alive, in milliseconds. */
const patience = 3000;

export interface Guest {
  role: "client" | "daemon";
  /** The daemon's id, whichever of the two this is. */
  serverId: string;
  /** From which it comes. */
  network: string;
  socket: WebSocket;
  memory: LineMemory;
  /** Called once, with the other one of the two. */
  meet: (partner: Guest) => void;
}

/**
 * Where clients and daemons wait for each other. Anybody can say that they are a daemon, and only the client finds out. So
 * of several with one id each gets a client in turn: who tries again comes to another one. The same goes for clients.
 */
export class Lobby {
  /** By the daemon's id, in the order in which they came. */
  readonly #guests = new Map<string, Set<Guest>>();
  /** The daemons that have been asked for a sign of life. */
  readonly #asked = new Map<Guest, NodeJS.Timeout>();
  /** When one of a network's guests last had a turn. A thousand lines from there get no more turns than one. */
  readonly #turns = new LRUCache<string, number>(10_000);
  #lastTurn = 0;

  enter(guest: Guest): void {
    const guests = this.#guests.get(guest.serverId) ?? new Set();
    this.#guests.set(guest.serverId, guests);
    // A daemon that comes again may have lost its first line without a word.
    if (guest.role === "daemon") for (const other of guests) if (other.role === "daemon") this.#ask(other);
    guests.add(guest);
    this.#match(guests);
  }

  leave(guest: Guest): void {
    clearTimeout(this.#asked.get(guest));
    this.#asked.delete(guest);
    const guests = this.#guests.get(guest.serverId);
    if (guests?.delete(guest) && guests.size === 0) this.#guests.delete(guest.serverId);
  }

  /** Until it answers it gets no client. */
  #ask(daemon: Guest): void {
    if (this.#asked.has(daemon)) return;
    const { socket, serverId } = daemon;
    this.#asked.set(
      daemon,
      setTimeout(() => socket.terminate(), patience),
    );
    socket.once("pong", () => {
      clearTimeout(this.#asked.get(daemon));
      this.#asked.delete(daemon);
      this.#match(this.#guests.get(serverId) ?? new Set());
    });
    socket.ping();
  }

  #match(guests: ReadonlySet<Guest>): void {
    const ready = [...guests].filter((guest) => guest.socket.readyState === WebSocket.OPEN && !this.#asked.has(guest));
    const [client, daemon] = (["client", "daemon"] as const).map((role) => this.#findNext(ready, role));
    if (!client || !daemon) return;
    for (const guest of [client, daemon]) {
      this.#turns.set(toKey(guest), ++this.#lastTurn);
      this.leave(guest);
    }
    client.meet(daemon);
    daemon.meet(client);
  }

  #findNext(guests: readonly Guest[], role: Guest["role"]): Guest | undefined {
    const turnOf = (guest: Guest) => this.#turns.get(toKey(guest)) ?? 0;
    return guests.filter((guest) => guest.role === role).toSorted((one, other) => turnOf(one) - turnOf(other))[0];
  }
}

const toKey = ({ role, serverId, network }: Guest) => `${role} ${network} ${serverId}`;
