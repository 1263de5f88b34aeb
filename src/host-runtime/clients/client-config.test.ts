/*
 * Builds client configurations from addresses and compares the URLs, passwords, encryption
 * settings and transports that come out. The connections and profiles are made by the app's own
 * functions, so the tests also depend on how those keep an address and a password.
 */
import { expect, test, vi } from "vitest";
import { createHostConnection, type HostAddress } from "../hosts/host-connection";
import { upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";
import { buildClientConfig, type DesktopDaemonTransport } from "./client-config";

// Makes relay.example:443 the hosted relay, the one endpoint here that gets TLS without being
// told.
vi.mock("expo-constants", () => ({ default: { expoConfig: { extra: { hostedRelayEndpoint: "relay.example:443" } } } }));

const desktopTransport: DesktopDaemonTransport = {
  buildUrl: (target) => JSON.stringify(target),
  createFactory: () => () => {
    throw new Error("Not called");
  },
};

/**
 * The space in the server id shows up as %20 in the relay URLs, which proves that the id is
 * encoded.
 */
function configure(address: HostAddress, password?: string, transport?: DesktopDaemonTransport) {
  const connection = createHostConnection(address);
  const [host] = upsertHostConnectionInProfiles({ profiles: [], serverId: "s 1", connection, password });
  return buildClientConfig({
    host: host!,
    connection,
    clientId: "c",
    capabilities: undefined,
    desktopTransport: transport,
  });
}

test("a direct connection", () => {
  const config = configure({ type: "directTcp", endpoint: "attic:1" });
  expect(config).toMatchObject({ url: "ws://attic:1/ws", clientId: "c", clientType: "mobile" });
  // Looks for the keys themselves, as a password that is present but undefined would also be
  // wrong.
  expect("password" in config || "transportFactory" in config).toBe(false);
  const secure = configure({ type: "directTcp", endpoint: "attic:1", useTls: true }, "p");
  expect(secure).toMatchObject({ url: "wss://attic:1/ws", password: "p" });
});

// Without useTls the endpoint decides: another relay gets ws, the hosted one wss. An explicit
// false wins even for the hosted one.
test.each([
  [{ relayEndpoint: "other.example:443" }, "ws://other.example:443/relay?role=client&serverId=s%201"],
  [{ relayEndpoint: "relay.example:443" }, "wss://relay.example:443/relay?role=client&serverId=s%201"],
  [{ relayEndpoint: "relay.example:443", useTls: false }, "ws://relay.example:443/relay?role=client&serverId=s%201"],
])("a relay always carries encrypted messages: %j", (relay, url) => {
  const e2ee = { enabled: true, daemonPublicKeyB64: "key" };
  expect(configure({ type: "relay", daemonPublicKeyB64: "key", ...relay })).toMatchObject({ url, e2ee });
});

test("the desktop shell reaches the rest", () => {
  const ssh: HostAddress = { type: "remoteSsh", host: "attic" };
  const config = configure(ssh, undefined, desktopTransport);
  // The ports that were not given are undefined in the target, and JSON.stringify leaves them out.
  expect(JSON.parse(config.url)).toEqual({ transportType: "ssh", host: "attic" });
  expect(config.transportFactory).toBeDefined();
  expect(() => configure(ssh)).toThrow("Desktop events API is unavailable.");
});
