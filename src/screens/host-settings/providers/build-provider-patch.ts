import type { MutableDaemonConfigPatch } from "@/protocol/daemon-config";
import type { AcpProviderCatalogEntry } from "@/providers/catalog/acp-provider-catalog";

/** What makes an agent of the catalogue a provider of a host. */
export function buildAcpProviderConfigPatch(entry: AcpProviderCatalogEntry): MutableDaemonConfigPatch {
  const { id, title, description, command, env, params } = entry;
  const provider = {
    extends: "acp",
    label: title,
    description,
    command: [...command],
    env: { ...env },
    ...(params && { params: { ...params } }),
  };
  return { providers: { [id]: provider } };
}
