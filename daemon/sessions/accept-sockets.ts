import type { Server } from "node:http";
import { WebSocketServer } from "ws";
import { isAllowedRequest } from "./allowed-request.ts";
import { findBearerProtocol, readBearerPassword } from "./password.ts";
import type { Sessions } from "./sessions.ts";

/** Takes in the clients that open a web socket at "/ws". */
export function acceptSockets(server: Server, sessions: Sessions): void {
  const sockets = new WebSocketServer({
    noServer: true,
    path: "/ws",
    clientTracking: false,
    verifyClient: ({ req }, decide) => decide(isAllowedRequest(req), 403),
    handleProtocols: (offered) => findBearerProtocol(offered) ?? false,
  });
  server.on("upgrade", (request, stream, head) => {
    sockets.handleUpgrade(request, stream, head, (socket) => {
      sessions.open({ socket, bearerPassword: readBearerPassword(request, socket.protocol) });
    });
  });
}
