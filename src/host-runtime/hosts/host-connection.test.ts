/*
 * Checks how stored values and listen addresses become connections, mostly by the id derived from
 * the result, and then when two connections count as equal. In both tables `undefined` stands for
 * input that was refused with null.
 */
import { expect, test } from "vitest";
import {
  connectionFromListen,
  createHostConnection,
  hostConnectionEquals,
  normalizeStoredConnection,
} from "./host-connection";

// The stored id "x" is discarded and a new one derived. Loopback becomes `localhost` for a direct
// connection but stays as it is at a relay. Daemon port 6767 is the default and is left out, hence
// the empty last part of the SSH id, while 7000 is kept.
test.each([
  [{ type: "directTcp", endpoint: "127.0.0.1:1", id: "x" }, "direct:localhost:1"],
  [{ type: "directSocket", path: " /a b " }, "socket:/a b"],
  [{ type: "directPipe", path: " " }, undefined],
  [{ type: "remoteSsh", host: "ada@attic", daemonPort: 6767 }, "ssh:ada%40attic::"],
  [{ type: "remoteSsh", host: "attic", sshPort: 22, daemonPort: 7000 }, "ssh:attic:22:7000"],
  [{ type: "remoteSsh", host: "-oProxyCommand=x" }, undefined],
  [{ type: "relay", relayEndpoint: "127.0.0.1:1", daemonPublicKeyB64: "k" }, "relay:127.0.0.1:1"],
  [{ type: "relay", relayEndpoint: "a:1", useTls: true, daemonPublicKeyB64: "k" }, "relay:wss:a:1"],
  [{ type: "relay", relayEndpoint: "a:1", daemonPublicKeyB64: " " }, undefined],
  [{ type: "carrierPigeon" }, undefined],
])("the stored connection %j gets the id %s", (stored, id) => {
  expect(normalizeStoredConnection(stored)?.id).toBe(id);
});

test.each([
  [" unix:///run/a ", "socket:/run/a"],
  ["/run/a", "socket:/run/a"],
  ["pipe://a", "pipe:a"],
  ["\\\\.\\pipe\\a", "pipe:\\\\.\\pipe\\a"],
  ["127.0.0.1:6767", "direct:localhost:6767"],
  ["unix://", undefined],
  ["pipe:// ", undefined],
  ["host:99999", undefined],
  [" ", undefined],
])("a daemon that listens at %j is reached over %s", (listen, id) => {
  expect(connectionFromListen(listen)?.id).toBe(id);
});

test("TLS that is left out means none on a direct connection, but not yet decided at a relay", () => {
  const direct = { type: "directTcp", endpoint: "a:1" } as const;
  const relay = { type: "relay", relayEndpoint: "a:1", daemonPublicKeyB64: "k" } as const;
  const isSame = (address: typeof direct | typeof relay, change: object) =>
    hostConnectionEquals(createHostConnection(address), createHostConnection({ ...address, ...change }));
  expect([isSame(direct, { useTls: false }), isSame(direct, { useTls: true })]).toEqual([true, false]);
  // The ids are equal in all three cases, since neither a false `useTls` nor the key is part of
  // them; the fields themselves make the difference.
  expect([isSame(relay, {}), isSame(relay, { useTls: false }), isSame(relay, { daemonPublicKeyB64: "l" })]).toEqual([
    true,
    false,
    false,
  ]);
});
