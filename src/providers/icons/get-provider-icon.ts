import { Bot } from "@/ui/icons";
import { builtinIcons } from "./builtin-icons";
import { createCatalogIcon } from "./catalog-icon";
import type { ProviderIcon } from "./provider-icon-props";
import { resolveProviderIconName } from "./resolve-provider-icon";
import { createSvgIcon } from "./svg-provider-icon";

const catalogIcons = new Map<string, ProviderIcon>();
/** By host and provider. */
const hostIcons = new Map<string, { svg: string; icon: ProviderIcon }>();

/**
 * The component that draws a provider's logo. For the same drawing it is the same component, so that rows can be drawn
 * again without mounting their icons anew.
 */
export function getProviderIcon(provider: string, serverId?: string | null): ProviderIcon {
  const resolution = resolveProviderIconName(provider, serverId);
  switch (resolution.kind) {
    case "builtin":
      return builtinIcons[resolution.id];
    case "svg":
      return getHostIcon(JSON.stringify([serverId, provider]), resolution.svg);
    case "catalog":
      return getCatalogIcon(resolution.id);
    case "bot":
      return Bot;
  }
}

function getHostIcon(key: string, svg: string): ProviderIcon {
  const held = hostIcons.get(key);
  if (held?.svg === svg) return held.icon;
  const icon = createSvgIcon(key, svg);
  hostIcons.set(key, { svg, icon });
  return icon;
}

function getCatalogIcon(name: string): ProviderIcon {
  const icon = catalogIcons.get(name) ?? createCatalogIcon(name);
  catalogIcons.set(name, icon);
  return icon;
}
