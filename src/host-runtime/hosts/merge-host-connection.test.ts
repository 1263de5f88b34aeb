/*
 * Feeds learnt connections one by one into `upsertHostConnectionInProfiles` and looks at the list
 * that results. The cases fix which host survives a merge, where it stands, which name, password
 * and dates it keeps, and that an update without news returns the very same array.
 */
import { expect, test } from "vitest";
import { connectionFromListen } from "./host-connection";
import type { HostProfile } from "./host-profile";
import { upsertHostConnectionInProfiles, type LearntConnection } from "./merge-host-connection";

const [one, two, three] = ["one:1", "two:1", "three:1"].map((endpoint) => connectionFromListen(endpoint)!);

/** Learns one thing after another, a day each. */
function learn(...steps: Omit<LearntConnection, "profiles">[]): readonly HostProfile[] {
  // The index of the step makes its date: the first is learnt on 2024-01-01, the fourth on
  // 2024-01-04. One digit is filled in, so this holds for up to nine steps.
  return steps.reduce<readonly HostProfile[]>(
    (profiles, step, day) => upsertHostConnectionInProfiles({ profiles, now: `2024-01-0${day + 1}`, ...step }),
    [],
  );
}

test("a daemon that answers at another host's address makes one host of both, in the first one's place", () => {
  const profiles = learn(
    { serverId: "b", connection: two!, label: "Cellar", password: "b's" },
    { serverId: "a", connection: one! },
    { serverId: "c", connection: three! },
    { serverId: " a ", connection: two!, label: "Attic" },
  );
  expect(profiles.map(({ serverId }) => serverId)).toEqual(["a", "c"]);
  // The last step finds "b" by its address and "a" by its trimmed id. The id decides the base, so
  // b's label and password are not taken over, while b's place, its earlier date and the lead of
  // its connection are.
  expect(profiles[0]).toEqual({
    serverId: "a",
    label: "Attic",
    appearance: { color: "none", badgeDisplay: null },
    lifecycle: {},
    connections: [two, one],
    preferredConnectionId: one!.id,
    createdAt: "2024-01-01",
    updatedAt: "2024-01-04",
  });
});

test("a known connection is replaced where it stands, and a chosen name stays", () => {
  const overTls = { ...one!, useTls: true };
  const [host] = learn(
    { serverId: "a", connection: one!, label: "Attic" },
    { serverId: "a", connection: two!, label: "Roof" },
    { serverId: "a", connection: overTls, password: "new" },
  );
  // The TLS variant keeps the id of `one`, so it takes index 0 instead of being appended. "Roof"
  // is ignored because the label is no longer the server id.
  expect(host).toMatchObject({ label: "Attic", connections: [overTls, two], password: "new", createdAt: "2024-01-01" });
});

test("nothing new leaves the same list", () => {
  const profiles = learn({ serverId: "a", connection: one!, label: "Attic", password: "p" });
  const again = { profiles, serverId: "a", connection: { ...one!, useTls: false }, label: "Roof" };
  // `toBe` compares identity, not content. The new time alone does not count as a change.
  expect(upsertHostConnectionInProfiles(again)).toBe(profiles);
  expect(upsertHostConnectionInProfiles({ ...again, password: "p" })).toBe(profiles);
  expect(() => upsertHostConnectionInProfiles({ ...again, serverId: " " })).toThrow("serverId is required");
});
