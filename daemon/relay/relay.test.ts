import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { DaemonClient } from "../../src/client/daemon-client.ts";
import { parseConnectionOfferFromUrl } from "../../src/protocol/connection-offer.ts";
import { buildRelayWebSocketUrl } from "../../src/protocol/wire/relay-url.ts";
import { startDaemon, type Daemon } from "../daemon.ts";
import { startRelay, type Relay } from "./relay.ts";

let home: string;
let relay: Relay;
let daemon: Daemon;
const seen: Buffer[] = [];
let tamper = (frame: Buffer) => [frame];

beforeAll(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
  relay = await startRelay({
    port: 0,
    tamper(frame) {
      seen.push(frame);
      return tamper(frame);
    },
  });
  daemon = await startDaemon({ port: 0, dist: home, home, password: "p1", relay: relay.endpoint });
});
const nothing = () => {};
const silent = { debug: nothing, info: nothing, warn: nothing, error: nothing };

afterAll(async () => {
  await daemon.close();
  relay.close();
  await rm(home, { recursive: true });
});

/** A client that has nothing but the link. */
function pair(): DaemonClient {
  const { serverId, daemonPublicKeyB64, relay: way } = parseConnectionOfferFromUrl(daemon.pairingUrl!)!;
  return new DaemonClient({
    url: buildRelayWebSocketUrl({ endpoint: way.endpoint, useTls: way.useTls === true, serverId }),
    clientId: "test client",
    password: "p1",
    e2ee: { enabled: true, daemonPublicKeyB64 },
    reconnect: { enabled: false },
    logger: silent,
  });
}

test("clients come in by the pairing link, and the relay understands nothing", async () => {
  const clients = [pair(), pair()];
  await Promise.all(clients.map((client) => client.connect()));
  expect(clients.map((client) => client.getLastServerInfoMessage()?.serverId)).toEqual(
    Array(2).fill(daemon.host.identity.serverId),
  );
  expect(seen.length).toBeGreaterThan(7);
  expect(Buffer.concat(seen).toString("latin1")).not.toMatch(/test client|p1|server_info/);
  await Promise.all(clients.map((client) => client.close()));
});

test("a frame that the relay repeats ends the connection", async () => {
  const client = pair();
  await client.connect();
  const lost = new Promise((resolve) => {
    client.subscribeConnectionStatus(({ status }) => status === "disconnected" && resolve(client.lastError));
  });
  tamper = (frame) => [frame, frame];
  client.measureLatency().catch(nothing);
  expect(await lost).toBe("End-to-end encryption failed");
  await client.close();
});
