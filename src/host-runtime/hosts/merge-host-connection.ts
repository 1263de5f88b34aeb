/*
 * Folds one newly learnt connection into the list of saved hosts without changing the list or its
 * hosts in place. Hosts that match by id or by connection are gathered, one of them serves as the
 * base, and a merged host replaces them all; without a match a new host goes at the end. The
 * merged host is then compared with its base, so that callers can tell by array identity whether
 * anything has to be saved or drawn again.
 */
import { defaultHostAppearance } from "./host-appearance";
import { hostConnectionEquals, type HostConnection } from "./host-connection";
import { defaultLifecycle, normalizeHostLabel, type HostProfile } from "./host-profile";

export interface LearntConnection {
  profiles: readonly HostProfile[];
  serverId: string;
  /**
   * Used for a new host, or for one whose label is still its server id; a chosen name wins over
   * it.
   */
  label?: string | undefined;
  connection: HostConnection;
  /**
   * Absent or empty keeps the password that the base host has.
   */
  password?: string | undefined;
  now?: string;
}

/**
 * Takes in a connection to a daemon that has said who it is. All hosts that were this daemon become one, whether they
 * had its id or its address. Gives back the same list when there was nothing to learn.
 */
export function upsertHostConnectionInProfiles(learnt: LearntConnection): readonly HostProfile[] {
  const { profiles, connection, password, now = new Date().toISOString() } = learnt;
  const serverId = learnt.serverId.trim();
  if (!serverId) throw new Error("serverId is required");
  const label = normalizeHostLabel(learnt.label, serverId);

  const matches = profiles.filter((host) => host.serverId === serverId || hostHasConnection(host, connection));
  // A host with the right id wins over one that merely shares the connection. Without such a host
  // the first match is the base, which is how an entry under a placeholder id gets its real one.
  const base = matches.find((host) => host.serverId === serverId) ?? matches[0];
  if (!base) {
    const host: HostProfile = {
      serverId,
      ...(password && { password }),
      label,
      appearance: defaultHostAppearance(),
      lifecycle: defaultLifecycle(),
      connections: [connection],
      preferredConnectionId: connection.id,
      createdAt: now,
      updatedAt: now,
    };
    return [...profiles, host];
  }

  // Connections keep the order of the matching hosts, not base first: with hosts "b" and "a" in
  // the list, b's connections lead even when "a" is the base.
  const connections = upsertHostConnectionById(
    matches.flatMap((host) => host.connections),
    connection,
  );
  // The fields after the spread override the base. The label is held against the base's old id: a
  // base with id and label "local:x" that turns out to be "a", learnt without a label, is labelled
  // "a".
  const merged: HostProfile = {
    ...base,
    ...(password && { password }),
    serverId,
    label: base.label === base.serverId ? label : base.label,
    connections,
    preferredConnectionId: connections.some(({ id }) => id === base.preferredConnectionId)
      ? base.preferredConnectionId
      : connection.id,
    createdAt: matches.map((host) => host.createdAt).reduce((one, other) => (other < one ? other : one)),
    updatedAt: now,
  };
  // More than one match has to go on even if the merged host equals its base, since the other
  // hosts must leave the list.
  if (matches.length === 1 && !hasProfileChanged(base, merged)) return profiles;
  // The merged host stands where the first match stood, which need not be the place of the base.
  return profiles.flatMap((host) => (host === matches[0] ? [merged] : matches.includes(host) ? [] : [host]));
}

/** Puts the connection in the place of the first one with its id, or at the end. */
function upsertHostConnectionById(connections: HostConnection[], connection: HostConnection): HostConnection[] {
  // Later entries with the same id are dropped: ids a, b, a with a new a become the new a, then b.
  const place = connections.findIndex(({ id }) => id === connection.id);
  if (place < 0) return [...connections, connection];
  return connections.flatMap((each, index) =>
    index === place ? [connection] : each.id === connection.id ? [] : [each],
  );
}

/**
 * `updatedAt` is left out, since it differs on nearly every call and would make each one a change.
 * Appearance and lifecycle are copied from the base and cannot differ. The lengths are compared
 * first, so each index in the last check exists in both lists.
 */
function hasProfileChanged(before: HostProfile, after: HostProfile): boolean {
  const fields = ["serverId", "password", "label", "preferredConnectionId", "createdAt"] as const;
  return (
    fields.some((field) => before[field] !== after[field]) ||
    before.connections.length !== after.connections.length ||
    !after.connections.every((each, index) => hostConnectionEquals(each, before.connections[index]!))
  );
}

export function hostHasConnection(host: HostProfile, connection: HostConnection): boolean {
  return host.connections.some((each) => hostConnectionEquals(each, connection));
}

export function registryHasConnection(hosts: readonly HostProfile[], connection: HostConnection): boolean {
  return hosts.some((host) => hostHasConnection(host, connection));
}
