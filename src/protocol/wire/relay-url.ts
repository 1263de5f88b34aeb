// A relay pairs a client's socket with a daemon's, by the daemon's server id.

const clientUrl = /^wss?:\/\/[^/?#]+\/relay\?role=client&serverId=[^&#]+$/;

export interface RelayAddress {
  /** Host and port of the relay. */
  endpoint: string;
  useTls: boolean;
  serverId: string;
}

/** The address that one of the two dials. */
export function buildRelayWebSocketUrl(address: RelayAddress, role: "client" | "daemon" = "client"): string {
  const { endpoint, useTls, serverId } = address;
  return `${useTls ? "wss" : "ws"}://${endpoint}/relay?role=${role}&serverId=${encodeURIComponent(serverId)}`;
}

/** Whether a client reaches its daemon through a relay here. Never throws, whatever the text. */
export function isRelayClientWebSocketUrl(url: string): boolean {
  return clientUrl.test(url);
}
