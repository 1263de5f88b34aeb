/*
 * Checks which hosts get a badge and in what form, then how hosts are ordered and which one is
 * active. One list of four hosts serves both tests, with badge settings that are unset, hidden or
 * icon.
 */
import { expect, test } from "vitest";
import { selectHostBadges, type HostAppearance } from "./host-appearance";
import { orderHostsLocalFirst, resolveActiveHostServerId } from "./host-order";

const createHost = (serverId: string, badgeDisplay: HostAppearance["badgeDisplay"], label = serverId) => ({
  serverId,
  label,
  connections: [],
  appearance: { color: "teal" as const, badgeDisplay },
});
/**
 * The blank label of "far" makes its badge fall back to the server id.
 */
const hosts = [
  createHost("far", null, " "),
  createHost("local", null),
  createHost("quiet", "hidden"),
  createHost("icon", "icon"),
];

// An explicit choice outranks being local, so "icon" keeps its badge in the second row. While the
// local host is unknown, just explicit choices show.
test.each([
  { localServerId: "local", shown: ["far with its name", "icon"] },
  { localServerId: "icon", shown: ["far with its name", "local with its name", "icon"] },
  { localServerId: null, localHostResolutionPending: true, shown: ["icon"] },
  { localServerId: null, enabled: false, shown: [] },
])("with $localServerId as the local host, badges have $shown", ({ shown, ...options }) => {
  const badges = selectHostBadges({ hosts, localHostResolutionPending: false, enabled: true, ...options });
  expect(Array.from(badges.values(), ({ label, showLabel }) => label + (showLabel ? " with its name" : ""))).toEqual(
    shown,
  );
});

test("the local host comes first, and is shown until another is chosen", () => {
  const orderedHosts = orderHostsLocalFirst(hosts, "quiet");
  expect(orderedHosts.map(({ serverId }) => serverId)).toEqual(["quiet", "far", "local", "icon"]);
  // Already first, unknown or null: the very same array comes back, not a copy.
  for (const id of ["far", "gone", null]) expect(orderHostsLocalFirst(hosts, id)).toBe(hosts);

  const resolve = (selectedServerId: string, localServerId?: string) =>
    resolveActiveHostServerId({ selectedServerId, localServerId, hosts, orderedHosts });
  // The selected host if it exists, else the local one, else the first in order.
  expect([resolve("icon", "far"), resolve("gone", "far"), resolve("gone")]).toEqual(["icon", "far", "quiet"]);
});
