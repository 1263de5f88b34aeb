import type { TFunction } from "i18next";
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
  all: ALL_HOSTS_OPTION_ID,
  add: ADD_HOST_OPTION_ID,
  enableBuiltInDaemon: ENABLE_BUILT_IN_DAEMON_OPTION_ID,
} as const;
export type SystemHostOptionKind = keyof typeof systemHostOptions;

export interface HostPickerExtras {
  includeAllHost?: boolean;
  includeAddHost?: boolean;
  includeEnableBuiltInDaemon?: boolean;
}

export function buildHostPickerOptions(
  hosts: readonly Host[],
  extras: HostPickerExtras,
  t: TFunction,
): ComboboxOption[] {
  const build = (kind: SystemHostOptionKind) => ({
    id: systemHostOptions[kind],
    label: t(`common.hostPicker.${kind}`),
  });
  return [
    ...(extras.includeAllHost ? [build("all")] : []),
    ...hosts.map(({ serverId, label }) => ({ id: serverId, label })),
    ...(extras.includeAddHost ? [build("add")] : []),
    ...(extras.includeEnableBuiltInDaemon ? [build("enableBuiltInDaemon")] : []),
  ];
}

/** What a picker's trigger says of its value. Without a host for it, nothing is chosen. */
export function getHostPickerLabel(
  hosts: readonly HostWithPlace[],
  value: string,
  { includeAllHost }: Pick<HostPickerExtras, "includeAllHost">,
  t: TFunction,
): string {
  if (hosts.some(({ serverId }) => serverId === value)) return nameHost(hosts, value);
  return t(includeAllHost ? "common.hostPicker.all" : "common.hostPicker.choose");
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
