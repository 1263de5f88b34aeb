import type { AgentModelDefinition } from "@/protocol/provider-records";

type Models = readonly AgentModelDefinition[] | null | undefined;

/** The models that pickers offer. Null where there is no list yet. */
export function filterSelectableModels(models: Models): AgentModelDefinition[] | null {
  return models?.filter(({ isSelectable }) => isSelectable !== false) ?? null;
}

/** By id, or else by one of its other ids. */
export function findModelByReference(
  models: Models,
  reference: string | null | undefined,
): AgentModelDefinition | null {
  const id = reference?.trim();
  if (!models || !id) return null;
  return models.find((model) => model.id === id) ?? models.find(({ aliases }) => aliases?.includes(id)) ?? null;
}
