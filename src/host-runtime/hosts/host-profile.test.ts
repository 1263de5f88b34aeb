/*
 * Runs stored records through `normalizeStoredHostProfile` and checks the host that comes out, or
 * null where there is none. Each case spreads one small valid record and overrides the fields it
 * is about, so the rest stays readable. Together they fix how missing, unknown and malformed
 * fields are filled in, dropped or refused.
 */
import { expect, test } from "vitest";
import { normalizeStoredHostProfile } from "./host-profile";

const direct = { type: "directTcp", endpoint: "attic:1" };
const stored = { serverId: "s1", connections: [direct] };

test("a record of an older version becomes complete", () => {
  expect(normalizeStoredHostProfile({ ...stored, serverId: " s1 ", createdAt: "2024-01-01T00:00:00+02:00" })).toEqual({
    serverId: "s1",
    label: "s1",
    appearance: { color: "none", badgeDisplay: null },
    lifecycle: {},
    connections: [{ ...direct, id: "direct:attic:1", useTls: false }],
    preferredConnectionId: "direct:attic:1",
    createdAt: "2024-01-01T00:00:00+02:00",
    updatedAt: expect.stringMatching(/^\d{4}-.*Z$/),
  });
});

test("this machine under two of its names is one connection, so that removing it leaves the others", () => {
  const connections = ["localhost:1", "attic:1", "127.0.0.1:1"].map((endpoint) => ({ ...direct, endpoint }));
  // Both loopback spellings get the id `direct:localhost:1` once read, so three endpoints leave
  // two connections, and the first spelling keeps its place.
  const host = normalizeStoredHostProfile({ ...stored, connections })!;
  expect(host.connections.map(({ id }) => id)).toEqual(["direct:localhost:1", "direct:attic:1"]);
});

test("a record of a newer version keeps what is known of it", () => {
  const newer = {
    ...stored,
    label: "Attic",
    appearance: { color: "plaid", badgeDisplay: "name" },
    connections: [{ type: "carrierPigeon" }, { ...direct, ring: 7 }],
    preferredConnectionId: "pigeon:1",
    updatedAt: 5,
    mood: "good",
  };
  // Unknown or malformed parts fall back one by one: the number in `updatedAt` is caught instead
  // of failing the record, and `pigeon:1` matches no usable connection, so the first usable one is
  // preferred.
  const host = normalizeStoredHostProfile(newer);
  expect(host).toMatchObject({
    label: "Attic",
    appearance: { color: "none" },
    preferredConnectionId: "direct:attic:1",
  });
  expect(host!.connections).toHaveLength(1);
});

test.each([
  [{ password: "own" }, "own"],
  [{}, "old"],
  [{ password: "" }, undefined],
])("passwords that older versions left in the record: with %j it is %j", (own, password) => {
  // The empty password fails the minimum length, so the search moves on to "old". A record's own
  // empty password still beats "old", because `??` passes over undefined and null alone, and is
  // then left out as falsy.
  const connections = [
    { ...direct, password: "" },
    { ...direct, password: "old" },
  ];
  const host = normalizeStoredHostProfile({ ...stored, ...own, connections })!;
  expect(host.password).toBe(password);
  expect(JSON.stringify(host.connections)).not.toContain("old");
});

test.each([null, {}, { ...stored, serverId: " " }, { ...stored, connections: [{ type: "directSocket", path: " " }] }])(
  "%j is no host",
  (value) => expect(normalizeStoredHostProfile(value)).toBeNull(),
);
