import type { ClientCore } from "../client-core.ts";
import type { OutgoingMessage } from "../message-types.ts";

// The pattern of every family of operations: a function that takes what it needs of the client's core and gives back
// the methods under the names that callers use. `operations.ts` binds them to `DaemonClient`. Arguments and results
// take their types from the messages, and `requests` checks both ends, so a method only says what is sent, what
// answers it, and what becomes of the answer. What stays undefined is not sent.

type ClientHeartbeat = Omit<Extract<OutgoingMessage, { type: "client_heartbeat" }>, "type">;

export function presenceOperations({ requests }: ClientCore) {
  return {
    /** Asks the daemon for a sign of life; its two times are read off its own clock. */
    async ping({ requestId, timeoutMs = 5000 }: { requestId?: string; timeoutMs?: number } = {}) {
      const clientSentAt = Date.now();
      const { serverReceivedAt, serverSentAt, ...pong } = await requests.sendCorrelatedSessionRequest({
        requestId: requestId ?? `ping-${clientSentAt}-${Math.random().toString(36).slice(2)}`,
        message: { type: "ping", clientSentAt },
        responseType: "pong",
        timeout: timeoutMs,
      });
      const rttMs = Date.now() - clientSentAt;
      return { requestId: pong.requestId, clientSentAt, serverReceivedAt, serverSentAt, rttMs };
    },

    /** Tells the daemon what the user is looking at. */
    sendHeartbeat(heartbeat: ClientHeartbeat): void {
      requests.sendSessionMessage({ type: "client_heartbeat", ...heartbeat });
    },
  };
}
