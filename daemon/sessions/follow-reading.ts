import { WebSocket } from "ws";

/**
 * Calls back when the other end has read all that was sent by now, or never will. Megabytes may have left the daemon
 * and still lie on the way. A sender that waits for this before it sends more can still change its mind about the rest.
 */
export function followReading(socket: WebSocket): (onRead: () => void) => void {
  let waiting: (() => void)[] = [];
  let asked: (() => void)[] = [];
  function ask(): void {
    asked = waiting;
    waiting = [];
    // It is answered in its turn, after what was sent before.
    if (asked.length > 0) socket.ping();
  }
  socket.on("pong", () => {
    const read = asked;
    ask();
    for (const call of read) call();
  });
  socket.on("close", () => {
    for (const call of [...asked.splice(0), ...waiting.splice(0)]) call();
  });
  return (onRead) => {
    if (socket.readyState !== WebSocket.OPEN) return onRead();
    waiting.push(onRead);
    if (asked.length === 0) ask();
  };
}
