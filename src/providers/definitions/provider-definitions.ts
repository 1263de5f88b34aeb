import type { AgentModeDefinition, ProviderSnapshotEntry } from "@/protocol/provider-records";

/** A provider as pickers know it. */
export interface ProviderDefinition {
  id: string;
  label: string;
  description: string;
  defaultModeId: string | null;
  modes: (AgentModeDefinition & { icon: string; colorTier: string })[];
}

type Entries = readonly ProviderSnapshotEntry[] | null | undefined;

function defineProvider(entry: ProviderSnapshotEntry): ProviderDefinition {
  const { provider: id, label, description = "", defaultModeId = null, modes = [] } = entry;
  return {
    id,
    label: label || id,
    description,
    defaultModeId,
    modes: modes.map((mode) => ({
      ...mode,
      icon: mode.icon ?? "ShieldCheck",
      colorTier: mode.colorTier ?? "moderate",
    })),
  };
}

/** Of all entries, also of those that can't be used now. */
export function buildProviderDefinitions(entries: Entries): ProviderDefinition[] {
  return entries?.map(defineProvider) ?? [];
}

/** The id itself for a provider that is not known, or has no name. */
export function resolveProviderLabel(providerId: string, entries: Entries): string {
  return entries?.find(({ provider }) => provider === providerId)?.label || providerId;
}
