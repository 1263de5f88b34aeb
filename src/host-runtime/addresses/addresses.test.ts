/*
 * Fixes how addresses in text are read and which are refused: endpoints, direct connections, relay
 * links and SSH targets. Two properties recur: text that was written by the code reads back to the
 * same value, and text that doesn't fit throws with a message for people instead of giving a
 * partial result.
 */
import { expect, test } from "vitest";
import { parseConnectionUri, serializeConnectionUri, serializeConnectionUriForStorage } from "./connection-uri";
import { normalizeHostPort, normalizeLoopbackToLocalhost } from "./endpoint";
import { parseRelayConnectionUri } from "./relay-connection-link";
import { parseSshTransportUri, validateSshHost } from "./ssh-target";

test.each([
  [" LocalHost:6767 ", "localhost:6767"],
  ["[0:0::1]:80", "[::1]:80"],
  ["relay.example:443", "relay.example:443"],
])("the endpoint %s is kept as %s", (text, endpoint) => {
  expect(normalizeHostPort(text)).toBe(endpoint);
  // A second pass changes nothing, so stored endpoints can be compared as text.
  expect(normalizeHostPort(endpoint)).toBe(endpoint);
});

// "host" has no port, 0 is too low and 65536 too high, and "::1:80" lacks the brackets around an
// IPv6 address. An "@", "/", "?" or "#" would make part of the text something other than host and
// port.
test.each(["", "host", "host:0", "host:65536", "::1:80", "a b:1", "user@host:1", "host:1/path", "evil/?x=:1", "a#b:1"])(
  "%j is no endpoint",
  (text) => expect(() => normalizeHostPort(text)).toThrow(`"${text}" is not an address such as localhost:6767.`),
);

test("loopback hosts are one host", () => {
  const endpoints = ["127.0.0.1:1", "[::1]:1", "localhost:1", "127.0.0.2:1"].map(normalizeLoopbackToLocalhost);
  expect(endpoints).toEqual(["localhost:1", "localhost:1", "localhost:1", "127.0.0.2:1"]);
});

test.each([
  { host: "localhost", port: 6767, isIpv6: false, useTls: true },
  { host: "::1", port: 80, isIpv6: true, useTls: false, password: " a+b&ssl=true?#/ü" },
])("a connection to $host reads back from its text", (connection) => {
  // The second password holds "&ssl=true": written without escapes, it would come back as an
  // option and turn TLS on.
  expect(parseConnectionUri(serializeConnectionUriForStorage(connection))).toEqual(connection);
  expect(serializeConnectionUri(connection)).not.toContain("password");
});

test("reads connections as people type them", () => {
  const connection = { host: "localhost", port: 6767, isIpv6: false, useTls: true };
  expect(parseConnectionUri("tcp://localhost:6767?ssl=true")).toEqual(connection);
  // A relay link has another scheme, and a bare endpoint has none; neither is taken for a direct
  // connection.
  for (const text of ["relay://a:1?serverId=b&key=c", "localhost:6767"])
    expect(() => parseConnectionUri(text)).toThrow("This is not a connection such as tcp://");
});

test("reads relay links", () => {
  // The key's "+" has to be written as %2B, since a bare "+" in a query is read as a space.
  const link = "relay://Relay.example:443?serverId=attic&key=a%2Bb&ssl=true&password=p%20w";
  const relay = { endpoint: "relay.example:443", useTls: true };
  const expected = { offer: { v: 2, serverId: "attic", daemonPublicKeyB64: "a+b", relay }, password: "p w" };
  expect(parseRelayConnectionUri(link)).toEqual(expected);
  // Inside a page's address the link is encoded once more: %2B travels as %252B, and one decoding
  // gives the link back.
  expect(parseRelayConnectionUri(`https://app.example/#connect=${encodeURIComponent(link)}`)).toEqual(expected);
  // Missing options, a missing endpoint, nothing after the marker and an escape cut in half all
  // end in the same message.
  for (const text of [
    "relay://a:1",
    "relay://a:1?serverId=b",
    "relay://?serverId=b&key=c",
    "https://a/#connect=",
    "https://a/#connect=relay%3",
  ])
    expect(() => parseRelayConnectionUri(text)).toThrow("This connection link is not complete.");
});

test("reads SSH targets", () => {
  // The user stays part of `host`, and ports that are not given are not filled in.
  expect(parseSshTransportUri("ssh://ada@attic")).toEqual({ host: "ada@attic" });
  expect(parseSshTransportUri("attic.local:22?daemonPort=7000")).toEqual({
    host: "attic.local",
    sshPort: 22,
    daemonPort: 7000,
  });
  expect(() => parseSshTransportUri("attic:x")).toThrow("SSH port must be a number from 1 to 65535.");
});

// ssh takes a leading dash for an option, and ";" or "$(" can mean something to a shell. Such text
// is refused, not escaped.
test.each(["", "-oProxyCommand=x", "ada@-oProxyCommand=x", "-a@attic", "attic;ls", "a b", "a\nb", "$(ls)", "a@b@c"])(
  "%j never reaches ssh",
  (host) => expect(() => validateSshHost(host)).toThrow("is not an SSH host such as user@host."),
);
