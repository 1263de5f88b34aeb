/*
 * Turns upgrade requests of the HTTP server into web sockets and opens a session for each one
 * accepted. Whoever findVisitor refuses gets a 403 during the handshake; a password is only read
 * here and passed on.
 */
import type { Server } from "node:http";
import { WebSocketServer } from "ws";
import { describeEntrance, findVisitor } from "./allowed-request.ts";
import { isFromHere } from "./is-from-here.ts";
import { limitFirstBytes } from "./limit-first-bytes.ts";
import { findBearerProtocol, readBearerPassword } from "./password.ts";
import type { SessionHost } from "./session-host.ts";
import type { Sessions } from "./sessions.ts";

/** Takes in the clients that open a web socket at "/ws". */
export function acceptSockets(server: Server, host: SessionHost, sessions: Sessions): void {
  const sockets = new WebSocketServer({
    noServer: true,
    path: "/ws",
    clientTracking: false,
    verifyClient: ({ req }, decide) => decide(findVisitor(req, describeEntrance(host)) !== undefined, 403),
    // With false the handshake goes on without naming a subprotocol.
    handleProtocols: (offered) => findBearerProtocol(offered) ?? false,
  });
  server.on("upgrade", (request, stream, head) => {
    sockets.handleUpgrade(request, stream, head, (socket) => {
      // Asked again because verifyClient hands on no more than yes or no; the fallback is the
      // lesser standing.
      sessions.open({
        socket,
        visitor: findVisitor(request, describeEntrance(host)) ?? "stranger",
        address: request.socket.remoteAddress,
        isHere: isFromHere(request),
        onEnter: limitFirstBytes(socket, stream),
        bearerPassword: readBearerPassword(request, socket.protocol),
      });
    });
  });
}
