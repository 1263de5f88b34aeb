import type { HostConnection } from "./host-connection";

interface Host {
  serverId: string;
  label: string;
}

export interface HostWithPlace extends Host {
  connections: readonly HostConnection[];
}

/** Two daemons of one machine bear its name, until they are renamed. */
export function hasNamesake(hosts: readonly Host[], serverId: string): boolean {
  const label = hosts.find((host) => host.serverId === serverId)?.label;
  return hosts.some((host) => host.label === label && host.serverId !== serverId);
}

/** Ids are long, and may all begin alike. */
const shortenId = (serverId: string) => (serverId.length > 8 ? `…${serverId.slice(-6)}` : serverId);

/** Where a daemon itself can be found. All that a relay leads to has the relay's address. */
function findOwnPlace(connections: readonly HostConnection[]): string | null {
  for (const connection of connections) {
    if (connection.type === "directTcp") return connection.endpoint.replace(/:(443|80)$/, "");
    if (connection.type === "remoteSsh") return connection.host;
  }
  return null;
}

const withoutPort = (place: string | null) => place?.replace(/:\d+$/, "");

/** What tells a host from others of its name; null when there are none. */
export function findDistinction(hosts: readonly HostWithPlace[], serverId: string): string | null {
  const host = hosts.find((each) => each.serverId === serverId);
  if (!host || !hasNamesake(hosts, serverId)) return null;
  const place = findOwnPlace(host.connections);
  const others = hosts.filter((each) => each !== host).map(({ connections }) => findOwnPlace(connections));
  if (place === null || others.includes(place)) return shortenId(serverId);
  // Most daemons have the same port, which says something only where two are on one machine.
  const isMachineShared = others.some((other) => withoutPort(other) === withoutPort(place));
  return isMachineShared ? place : withoutPort(place)!;
}

/** What a host is called wherever its name has to say enough: with where it is, if another has the same name. */
export function nameHost(hosts: readonly HostWithPlace[], serverId: string): string {
  const label = hosts.find((each) => each.serverId === serverId)?.label.trim() || serverId;
  const distinction = findDistinction(hosts, serverId);
  return distinction === null ? label : `${label} (${distinction})`;
}
