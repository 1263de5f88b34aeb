/*
 * Follows an offer through its link and back, then covers the three ways a parse can end: the
 * offer, null when the text holds none, and an error when one is there but can't be read.
 */
import { expect, test } from "vitest";
import { buildConnectionOfferUrl, parseConnectionOfferFromUrl, type ConnectionOfferV2 } from "./connection-offer.ts";

const offer: ConnectionOfferV2 = {
  v: 2,
  serverId: "srv-é",
  daemonPublicKeyB64: "a+/=",
  relay: { endpoint: "127.0.0.1:6768", useTls: false },
};
/**
 * Skips the builder, so that payloads which the offer's type would forbid can be encoded too.
 */
const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString("base64url");

// Each id is one byte longer than the last, so the JSON's length takes every remainder modulo 3
// and base64 needs zero, one and two padding characters in turn.
test.each(["a", "ab", "abc"])("a link gives back the offer it was made from, padded or not (%s)", (serverId) => {
  const link = buildConnectionOfferUrl("http://127.0.0.1:6767/", { ...offer, serverId });
  expect(link).toMatch(/^http:\/\/127\.0\.0\.1:6767\/#offer=[\w-]+$/);
  expect(parseConnectionOfferFromUrl(` ${link} `)).toEqual({ ...offer, serverId });
  // The marker's "=" is the only one in the link, so the second piece is the payload. Negating its
  // length and keeping two bits gives the missing padding: 4n + 2 characters give 2, 4n + 3 give
  // 1, 4n give 0.
  expect(parseConnectionOfferFromUrl(`${link}${"=".repeat(-link.split("=")[1]!.length & 3)}`)?.serverId).toBe(serverId);
});

test("keys that it doesn't know are dropped", () => {
  const more = { ...offer, more: 1, relay: { ...offer.relay, more: 1 } };
  expect(parseConnectionOfferFromUrl(`#offer=${encode(more)}`)).toEqual(offer);
});

// A marker with only blanks after it counts as no offer, since the payload is trimmed before it is
// tested.
test.each(["", "http://127.0.0.1:6767/", "#offer=  "])("there is no offer in %o", (text) => {
  expect(parseConnectionOfferFromUrl(text)).toBeNull();
});

// Each payload fails at another step. "YWJjZ" has five characters and would need three "=" to
// reach eight, where the pattern permits two. The 0xff stands between quotes, so that only the
// fatal UTF-8 decoder objects to it.
test.each([
  ["an older version", encode({ ...offer, v: 1 })],
  ["no server id", encode({ ...offer, serverId: "" })],
  ["a server id that every object has as a key", encode({ ...offer, serverId: "toString" })],
  ["no endpoint", encode({ ...offer, relay: {} })],
  ["a second marker", `${encode(offer)}#offer=${encode(offer)}`],
  ["a length that base64 can't have", "YWJjZ"],
  ["broken UTF-8", Buffer.from([0x22, 0xff, 0x22]).toString("base64url")],
  ["broken JSON", Buffer.from("{").toString("base64url")],
])("an offer with %s is an error", (_what, payload) => {
  expect(() => parseConnectionOfferFromUrl(`#offer=${payload}`)).toThrow(/./);
});
