/*
 * Decides what the model browser shows, without keeping any state. One function picks the view it
 * opens with; the other picks what stands in the view of all providers, from the query and the
 * focus of the search field. Search results come from the rows of all providers, ranked by
 * filterAndRankModelRows.
 */
import { filterAndRankModelRows } from "./model-search";
import { getAllProviderModelRows, type ProviderModelRow, type ProviderSelectorProvider } from "./provider-rows";

/** Where the model browser stands: before all providers, or in one of them. */
export type ModelBrowserView = { kind: "all" } | { kind: "provider"; providerId: string; providerLabel: string };

type ModelBrowserAllView =
  | { kind: "browse" }
  | { kind: "noSearchMatches" }
  | { kind: "searchResults"; rows: readonly ProviderModelRow[] };

export function resolveModelBrowserAllView({
  providers,
  normalizedQuery,
  isSearchFocused,
}: {
  providers: readonly ProviderSelectorProvider[];
  normalizedQuery: string;
  /** Where that lists all models, before anything is typed. */
  isSearchFocused: boolean;
}): ModelBrowserAllView {
  // A focused field with an empty query goes on to the search, which then returns the rows
  // unranked.
  if (!normalizedQuery && !isSearchFocused) return { kind: "browse" };
  const rows = filterAndRankModelRows(getAllProviderModelRows(providers), normalizedQuery);
  return rows.length > 0 ? { kind: "searchResults", rows } : { kind: "noSearchMatches" };
}

export function resolveInitialModelBrowserView({
  providers,
  selectedProvider,
  selectedModel,
  hasProfiles,
}: {
  providers: readonly ProviderSelectorProvider[];
  selectedProvider: string;
  selectedModel: string;
  hasProfiles: boolean;
}): ModelBrowserView {
  const [first, ...others] = providers;
  // A single provider is opened even where there are profiles or another provider is selected, as
  // there is nothing else to choose from. With no providers, first is undefined and the view is
  // "all".
  const only = others.length === 0 ? first : undefined;
  const selected =
    !hasProfiles && selectedProvider && selectedModel ? providers.find(({ id }) => id === selectedProvider) : undefined;
  const provider = only ?? selected;
  return provider ? { kind: "provider", providerId: provider.id, providerLabel: provider.label } : { kind: "all" };
}
