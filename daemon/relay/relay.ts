import { once } from "node:events";
import { createServer, type IncomingMessage, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { WebSocketServer, type WebSocket } from "ws";
import { findNetwork } from "../sessions/find-network.ts";
import { HeldBytes } from "./held-bytes.ts";
import { LineMemory } from "./line-memory.ts";
import { Lobby, type Guest } from "./lobby.ts";

const kilobyte = 1024;
const megabyte = 1024 * kilobyte;
/** For those who have no partner yet: several times what a client says before it is answered. */
const whileWaiting = { ofOne: 16 * kilobyte, ofAll: 16 * megabyte };
/** For the others: one whole frame, and what may wait besides. */
const onceMet = (longestFrame: number) => ({
  ofOne: longestFrame + 4 * megabyte,
  ofNetwork: 2 * longestFrame,
  ofAll: 4 * longestFrame,
});

export interface RelayOptions {
  /** 0 takes any free one. */
  port: number;
  /** The address to listen on. Left out: only this machine's own programs reach the relay. */
  address?: string;
  /** Answers browsers that follow a pairing link. */
  pages?: RequestListener;
  /** In bytes. Of what nobody has read yet it holds twice as much for one network, and four times as much for all. */
  longestFrame?: number;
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
  longestFrame = 100 * megabyte,
  tamper = (frame) => [frame],
}: RelayOptions): Promise<Relay> {
  const http = createServer(pages).listen(port, address);
  await once(http, "listening");
  const server = new WebSocketServer({
    server: http,
    path: "/relay",
    maxPayload: longestFrame,
    autoPong: false, // What nobody reads of these counts, too.
    verifyClient: ({ req }, decide) => decide(readPurpose(req) !== undefined, 400),
  });
  const lobby = new Lobby();
  const waiting = new HeldBytes(whileWaiting);
  const met = new HeldBytes(onceMet(longestFrame));

  server.on("connection", (socket, request) => {
    const stream = request.socket;
    const network = findNetwork(stream.remoteAddress);
    const memory = new LineMemory(socket, stream, network, waiting);
    let partner: Guest | undefined;
    const unheard: { data: Buffer; binary: boolean }[] = [];
    const guest: Guest = {
      ...readPurpose(request)!,
      network,
      socket,
      memory,
      meet(other) {
        partner = other;
        memory.moveTo(met);
        for (const { data, binary } of unheard.splice(0)) pass(other, data, binary);
      },
    };
    function pass(other: Guest, data: Buffer, binary: boolean): void {
      const goOn = () => {
        if (!other.memory.isFull) socket.resume();
      };
      for (const frame of tamper(data)) {
        other.memory.tell((onRead) => other.socket.send(frame, { binary }, onRead), goOn);
      }
      // A side that sends faster than the other one reads is held back.
      if (other.memory.isFull) socket.pause();
    }
    socket.on("pong", ({ length }: Buffer) => memory.end(length));
    socket.on("ping", (data: Buffer) => {
      memory.end(data.length);
      if (memory.isFull) socket.terminate();
      else memory.tell((onRead) => socket.pong(data, false, onRead));
    });
    socket.on("error", () => {}); // A close follows.
    socket.on("message", (data: Buffer, binary) => {
      memory.end(data.length);
      if (partner) return pass(partner, data, binary);
      unheard.push({ data, binary });
      memory.keep(data.length);
      // A client that says nothing must not keep the daemon's socket from others.
      if (guest.role === "client" && unheard.length === 1) lobby.enter(guest);
    });
    socket.on("close", (code, reason) => {
      lobby.leave(guest);
      memory.release();
      if (partner) passOnClose(partner.socket, code, reason);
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
