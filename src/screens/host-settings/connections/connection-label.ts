/*
 * Builds the text by which a connection is listed: its kind, then its endpoint, path or host in
 * brackets.
 */
import type { TFunction } from "i18next";
import type { HostConnection } from "@/host-runtime/hosts/host-connection";

export function formatHostConnectionLabel(connection: HostConnection, t: TFunction): string {
  // There is no default case, so under strict type checks a new connection type does not compile
  // until it has a label here.
  switch (connection.type) {
    case "relay":
      return `${t("settings.host.badges.relay")} (${connection.relayEndpoint})`;
    case "directSocket":
    case "directPipe":
      return `${t("settings.host.badges.local")} (${connection.path})`;
    case "remoteSsh":
      return `${t("settings.host.badges.remoteSsh")} (${connection.host})`;
    case "directTcp":
      return `TCP (${connection.endpoint})`;
  }
}
