import { once } from "node:events";
import { createServer, type IncomingMessage, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { WebSocketServer, type WebSocket } from "ws";
import { HeldBytes } from "./held-bytes.ts";
import { Lobby, type Guest } from "./lobby.ts";

/** In bytes, for each side. */
const mostWaiting = 1024 * 1024;
/** In bytes. So much memory a frame takes besides what it says. */
const frameCost = 500;
/** In bytes, before what comes along with a sign of life. */
const signHeader = 6;

export interface RelayOptions {
  /** 0 takes any free one. */
  port: number;
  /** The address to listen on. Left out: only this machine's own programs reach the relay. */
  address?: string;
  /** Answers browsers that follow a pairing link. */
  pages?: RequestListener;
  /** For tests: what a dishonest relay makes of a frame. */
  tamper?: (frame: Buffer) => Buffer[];
}

export interface Relay {
  /** Host and port. */
  readonly endpoint: string;
  close(): void;
}

/**
 * Brings clients together with daemons that they can't reach. A daemon keeps a socket waiting here; a client that asks for
 * its server id gets it, and from then on each hears the other's frames, and their end.
 */
export async function startRelay({
  port,
  address = "127.0.0.1",
  pages = (_request, response) => response.writeHead(426).end(),
  tamper = (frame) => [frame],
}: RelayOptions): Promise<Relay> {
  const http = createServer(pages).listen(port, address);
  await once(http, "listening");
  const server = new WebSocketServer({
    server: http,
    path: "/relay",
    verifyClient: ({ req }, decide) => decide(readPurpose(req) !== undefined, 400),
  });
  const lobby = new Lobby();
  const held = new HeldBytes();

  server.on("connection", (socket, request) => {
    const stream = request.socket;
    let partner: WebSocket | undefined;
    const unheard: { data: Buffer; binary: boolean }[] = [];
    const guest: Guest = {
      ...readPurpose(request)!,
      address: stream.remoteAddress,
      socket,
      meet(other) {
        partner = other;
        stream.off("data", count);
        held.release(socket);
        for (const { data, binary } of unheard.splice(0)) pass(other, data, binary);
      },
    };
    // The socket itself would first collect a whole frame, however long it is.
    function count({ length }: { length: number }): void {
      if (!partner) held.add(socket, length);
    }
    function pass(other: WebSocket, data: Buffer, binary: boolean): void {
      for (const frame of tamper(data)) other.send(frame, { binary }, () => socket.resume());
      // A side that sends faster than the other one reads is held back.
      if (other.bufferedAmount > mostWaiting) socket.pause();
    }
    stream.on("data", count);
    for (const sign of ["ping", "pong"]) {
      // Nothing stays of these, and a daemon sends them for hours.
      socket.on(sign, ({ length }: Buffer) => count({ length: -(signHeader + length) }));
    }
    socket.on("error", () => {}); // A close follows.
    socket.on("message", (data: Buffer, binary) => {
      if (partner) return pass(partner, data, binary);
      unheard.push({ data, binary });
      held.add(socket, frameCost);
      // A client that says nothing must not keep the daemon's socket from others.
      if (guest.role === "client" && unheard.length === 1) lobby.enter(guest);
    });
    socket.on("close", (code, reason) => {
      lobby.leave(guest);
      held.release(socket);
      if (partner) passOnClose(partner, code, reason);
    });
    if (guest.role === "daemon") lobby.enter(guest);
  });

  return {
    endpoint: `127.0.0.1:${(http.address() as AddressInfo).port}`,
    close() {
      http.close();
      server.close();
      server.clients.forEach((client) => client.terminate());
    },
  };
}

/** Nothing for those who are neither a client nor a daemon. */
function readPurpose({ url = "" }: IncomingMessage): Pick<Guest, "role" | "serverId"> | undefined {
  const query = new URL(url, "http://localhost").searchParams;
  const [role, serverId] = [query.get("role"), query.get("serverId")];
  return serverId && (role === "client" || role === "daemon") ? { role, serverId } : undefined;
}

/** A socket that was cut, or closed without a code, has none that could be passed on. */
function passOnClose(socket: WebSocket, code: number, reason: Buffer): void {
  if (code === 1006) socket.terminate();
  else if (code === 1005) socket.close();
  else socket.close(code, reason);
}
