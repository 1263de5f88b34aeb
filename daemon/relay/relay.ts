import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { WebSocketServer, type WebSocket } from "ws";
import { createDeferred, type Deferred } from "../../src/base/deferred.ts";

/** In bytes, for each guest. */
const mostWaiting = 1024 * 1024;

export interface RelayOptions {
  /** 0 takes any free one. */
  port: number;
  /** The address to listen on. Left out: only this machine's own programs reach the relay. */
  address?: string;
  /** For tests: what a dishonest relay makes of a frame. */
  tamper?: (frame: Buffer) => Buffer[];
}

export interface Relay {
  /** Host and port. */
  readonly endpoint: string;
  close(): void;
}

interface Guest {
  role: string | null;
  serverId: string | null;
  socket: WebSocket;
  partner: Deferred<WebSocket>;
}

/**
 * Brings clients together with daemons that they can't reach. A daemon keeps a socket waiting here; the next client that
 * asks for its server id gets it, and from then on each hears the other's frames, and their end.
 */
export async function startRelay({
  port,
  address = "127.0.0.1",
  tamper = (frame) => [frame],
}: RelayOptions): Promise<Relay> {
  const server = new WebSocketServer({ port, host: address, path: "/relay" });
  await once(server, "listening");
  const waiting = new Set<Guest>();

  server.on("connection", (socket, request) => {
    const query = new URL(request.url ?? "", "http://localhost").searchParams;
    const guest: Guest = {
      role: query.get("role"),
      serverId: query.get("serverId"),
      socket,
      partner: createDeferred(),
    };
    const whenPaired = (act: (partner: WebSocket) => void) => void guest.partner.promise.then(act);
    socket.on("error", () => {}); // A close follows.
    socket.on("message", (data: Buffer, binary) =>
      whenPaired((partner) => {
        for (const frame of tamper(data)) partner.send(frame, { binary }, () => socket.resume());
        // A side that sends faster than the other one reads is held back.
        if (partner.bufferedAmount > mostWaiting) socket.pause();
      }),
    );
    socket.on("close", (code, reason) => {
      waiting.delete(guest);
      whenPaired((partner) => passOnClose(partner, code, reason));
    });

    const pair = () => {
      // The latest, since those before it may have gone without a word.
      const other = [...waiting].findLast(({ role, serverId }) => serverId === guest.serverId && role !== guest.role);
      if (!other) return void waiting.add(guest);
      waiting.delete(other);
      other.partner.resolve(socket);
      guest.partner.resolve(other.socket);
    };
    // A client that says nothing must not keep the daemon's socket from others.
    if (guest.role === "client") socket.once("message", pair);
    else pair();
  });

  return {
    endpoint: `127.0.0.1:${(server.address() as AddressInfo).port}`,
    close() {
      server.close();
      server.clients.forEach((client) => client.terminate());
    },
  };
}

/** A socket that was cut, or closed without a code, has none that could be passed on. */
function passOnClose(socket: WebSocket, code: number, reason: Buffer): void {
  if (code === 1006) socket.terminate();
  else if (code === 1005) socket.close();
  else socket.close(code, reason);
}
