/*
 * Opens a transport over a hand-made socket that throws on code 1001, and checks that closing
 * still gets through by a second call without a code.
 */
import { expect, test } from "vitest";
import { createWebSocketTransportFactory, type WebSocketLike } from "./web-socket-transport.ts";

test("a page's socket is closed too, though it refuses most codes", () => {
  const closes: unknown[] = [];
  const socket: WebSocketLike = {
    binaryType: "blob",
    send() {},
    addEventListener() {},
    close(code) {
      if (code === 1001) throw new Error("The close code must be either 1000, or between 3000 and 4999");
      closes.push(code);
    },
  };
  createWebSocketTransportFactory(() => socket)({ url: "ws://host", headers: {} }).close(1001, "Reconnecting");
  // The undefined is that second call's missing code.
  expect([closes, socket.binaryType]).toEqual([[undefined], "arraybuffer"]);
});
