import { findHostProviderIcon } from "@/replica/providers/host-provider-icons";
import {
  BUILTIN_PROVIDER_ICON_NAMES,
  KNOWN_PROVIDER_ICON_NAMES,
  type BuiltinProviderIconName,
} from "./provider-icon-names";

/** Where the drawing of a provider comes from. */
export type ProviderIconResolution =
  | { kind: "builtin"; id: BuiltinProviderIconName }
  /** The host has sent it. */
  | { kind: "svg"; svg: string }
  | { kind: "catalog"; id: string }
  | { kind: "bot" };

const builtin = new Map<string, BuiltinProviderIconName>(BUILTIN_PROVIDER_ICON_NAMES.map((name) => [name, name]));
const known = new Set(KNOWN_PROVIDER_ICON_NAMES);

/** Without a host only what the app itself has counts. */
export function resolveProviderIconName(provider: string, serverId?: string | null): ProviderIconResolution {
  const id = builtin.get(provider);
  if (id) return { kind: "builtin", id };
  const svg = serverId ? findHostProviderIcon(serverId, provider) : undefined;
  if (svg) return { kind: "svg", svg };
  return known.has(provider) ? { kind: "catalog", id: provider } : { kind: "bot" };
}
