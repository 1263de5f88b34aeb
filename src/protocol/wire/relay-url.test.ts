/*
 * Checks that relay addresses are built so that the server id survives, and that only a client's
 * relay address is recognised.
 */
import { expect, test } from "vitest";
import { buildRelayWebSocketUrl, isRelayClientWebSocketUrl } from "./relay-url.ts";

/**
 * The "/", "&" and space in the id would break the query if they were not encoded.
 */
const relay = { endpoint: "[::1]:6768", useTls: false, serverId: "a/b&c é" };

test("a relay address carries the server id, and is known by its role", () => {
  expect(new URL(buildRelayWebSocketUrl(relay)).searchParams.get("serverId")).toBe(relay.serverId);
  expect(buildRelayWebSocketUrl({ ...relay, useTls: true })).toMatch(/^wss:\/\/\[::1\]:6768\//);
  const urls = [
    buildRelayWebSocketUrl(relay),
    buildRelayWebSocketUrl({ ...relay, useTls: true }),
    buildRelayWebSocketUrl(relay, "daemon"),
    "ws://127.0.0.1:6767/ws",
    "ruvak+desktop://socket?path=%2Frelay%3Frole=client&serverId=a",
    "",
  ];
  expect(urls.map(isRelayClientWebSocketUrl)).toEqual([true, true, false, false, false, false]);
});
