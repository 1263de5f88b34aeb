import type { ActiveConnection } from "@/host-runtime/connection/connection-machine";
import { nameHost, type HostWithPlace } from "@/host-runtime/hosts/host-names";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import type { ComboboxOption } from "@/ui/combobox/combobox-options";

// These ids stand among those of hosts, which choose their own. None of theirs begins with a space.
export const ALL_HOSTS_OPTION_ID = " all-hosts";
export const ADD_HOST_OPTION_ID = " add-host";
export const ENABLE_BUILT_IN_DAEMON_OPTION_ID = " enable-built-in-daemon";

type Host = Pick<HostProfile, "serverId" | "label">;

/** What can stand in the list beside the hosts. */
export const systemHostOptions = {
  all: { id: ALL_HOSTS_OPTION_ID, label: "All hosts" },
  add: { id: ADD_HOST_OPTION_ID, label: "Add host" },
  enableBuiltInDaemon: { id: ENABLE_BUILT_IN_DAEMON_OPTION_ID, label: "Enable built-in daemon" },
} satisfies Record<string, ComboboxOption>;
export type SystemHostOptionKind = keyof typeof systemHostOptions;

export interface HostPickerExtras {
  includeAllHost?: boolean;
  includeAddHost?: boolean;
  includeEnableBuiltInDaemon?: boolean;
}

export function buildHostPickerOptions(hosts: readonly Host[], extras: HostPickerExtras): ComboboxOption[] {
  const { all, add, enableBuiltInDaemon } = systemHostOptions;
  return [
    ...(extras.includeAllHost ? [all] : []),
    ...hosts.map(({ serverId, label }) => ({ id: serverId, label })),
    ...(extras.includeAddHost ? [add] : []),
    ...(extras.includeEnableBuiltInDaemon ? [enableBuiltInDaemon] : []),
  ];
}

/** What a picker's trigger says of its value. Without a host for it, nothing is chosen. */
export function getHostPickerLabel(
  hosts: readonly HostWithPlace[],
  value: string,
  { includeAllHost }: Pick<HostPickerExtras, "includeAllHost"> = {},
): string {
  if (hosts.some(({ serverId }) => serverId === value)) return nameHost(hosts, value);
  return includeAllHost ? systemHostOptions.all.label : "Choose host";
}

type Connection = Pick<ActiveConnection, "type" | "endpoint">;

/** Where a host is reached, as short as it can be said. */
export function formatActiveConnectionLabel({ type, endpoint }: Connection): string {
  if (type === "directSocket" || type === "directPipe") return "Local";
  return endpoint.replace(/:(443|80)$/, "");
}

/** What tells a host from others of its name. All that a relay leads to has the relay's address. */
export function distinguishHost(serverId: string, connection: Connection | null): string {
  return connection && connection.type !== "relay" ? formatActiveConnectionLabel(connection) : serverId;
}
