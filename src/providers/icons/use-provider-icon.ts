import { useSyncExternalStore } from "react";
import { subscribeHostProviderIcons } from "@/replica/providers/host-provider-icons";
import { getProviderIcon } from "./get-provider-icon";
import type { ProviderIcon } from "./provider-icon-props";

/** A provider's logo, which its host may send only later. */
export function useProviderIcon(provider: string, serverId: string | null): ProviderIcon {
  return useSyncExternalStore(subscribeHostProviderIcons, () => getProviderIcon(provider, serverId));
}
