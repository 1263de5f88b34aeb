import { rankMatches, scoreTextFields } from "@/base/fuzzy-match";

/** What is shown of a model, wherever it comes from. */
export interface ShownModel {
  id: string;
  label: string;
  description?: string | undefined;
}

interface ModelLine {
  kind: "model";
  key: string;
  model: ShownModel;
  isCustom: boolean;
  isFirst: boolean;
  isLast: boolean;
}

export type ListLine = { kind: "heading"; key: string; section: "discovered" | "custom"; count: number } | ModelLine;

/** The best match first; all of them as they are while nothing is searched for. */
export function rankModels<Model extends ShownModel>(models: readonly Model[], query: string): readonly Model[] {
  if (!query.trim()) return models;
  return rankMatches(models, ({ label, id, description = "" }) => scoreTextFields(query, [label, id, description]));
}

/** A heading and a card of rows for each section that has any. A host may list a model twice: the first one counts. */
export function buildModelLines({
  discovered,
  custom,
  query,
}: {
  discovered: readonly ShownModel[];
  custom: readonly ShownModel[];
  query: string;
}): ListLine[] {
  // Hosts list what was added among the others.
  const ownIds = new Set(custom.map(({ id }) => id));
  const others = discovered.filter(({ id }) => !ownIds.has(id));
  return [...buildSection("discovered", others, query), ...buildSection("custom", custom, query)];
}

function buildSection(section: "discovered" | "custom", all: readonly ShownModel[], query: string): ListLine[] {
  const byId = new Map(all.toReversed().map((model) => [model.id, model]));
  const models = rankModels(
    all.filter((model) => byId.get(model.id) === model),
    query,
  );
  if (models.length === 0) return [];
  const rows = models.map((model, index): ModelLine => ({
    kind: "model",
    key: `${section} ${model.id}`,
    model,
    isCustom: section === "custom",
    isFirst: index === 0,
    isLast: index === models.length - 1,
  }));
  return [{ kind: "heading", key: section, section, count: models.length }, ...rows];
}
