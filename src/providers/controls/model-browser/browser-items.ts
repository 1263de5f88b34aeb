import type { ModelBrowserView } from "../../models/model-browser-view";
import { resolveModelBrowserAllView } from "../../models/model-browser-view";
import { filterAndRankModelRows } from "../../models/model-search";
import {
  buildModelKey,
  getProviderModelRows,
  type ProviderModelRow,
  type ProviderSelectorProvider,
} from "../../models/provider-rows";
import type { AgentProfilePickerRow } from "../../profiles/use-agent-profile-picker";

/** One line of the model browser. */
export type BrowserItem = { key: string } & (
  | { kind: "heading"; section: "profiles" | "providers" | "models" }
  | { kind: "profile"; profile: AgentProfilePickerRow }
  | { kind: "createProfile" }
  | { kind: "provider"; provider: ProviderSelectorProvider }
  | {
      kind: "model";
      row: ProviderModelRow;
      /** Models of other providers stand beside it. */
      isQualified: boolean;
      /** The profiles that use this model. */
      profiles: readonly AgentProfilePickerRow[];
    }
);

/** What is said where there is nothing to choose. */
export type BrowserNotice =
  | { kind: "noMatches"; query?: string }
  | { kind: "loading" }
  | { kind: "error"; providerId: string; message: string };

export interface BrowserContent {
  items: readonly BrowserItem[];
  notice?: BrowserNotice;
}

interface BrowserQuery {
  view: ModelBrowserView;
  providers: readonly ProviderSelectorProvider[];
  isLoading: boolean;
  /** Null: the host has none. */
  profiles: readonly AgentProfilePickerRow[] | null;
  canEditProfiles: boolean;
  searchQuery: string;
  /** Where that lists all models, before anything is typed. */
  isSearchFocused: boolean;
  /** The caller shows something of its own in place of the providers. */
  hasOwnContent: boolean;
}

export function describeBrowser(query: BrowserQuery): BrowserContent {
  const { view, providers, isLoading, profiles, searchQuery, isSearchFocused, hasOwnContent } = query;
  const normalizedQuery = searchQuery.trim().toLowerCase();
  const profilesByModel = groupProfilesByProviderModel(profiles ?? []);
  const describeModels = (rows: readonly ProviderModelRow[], isQualified: boolean): BrowserItem[] =>
    rows.map((row) => ({
      kind: "model",
      key: row.favoriteKey,
      row,
      isQualified,
      profiles: (row.modelId && profilesByModel.get(row.favoriteKey)) || none,
    }));

  if (view.kind === "provider") {
    const provider = providers.find(({ id }) => id === view.providerId);
    if (!provider) return { items: [], notice: { kind: "noMatches" } };
    const { id: providerId, modelSelection } = provider;
    if (modelSelection.kind === "loading") return { items: [], notice: modelSelection };
    if (modelSelection.kind === "error") return { items: [], notice: { ...modelSelection, providerId } };
    const own = profiles?.filter((profile) => profile.provider === providerId) ?? null;
    const models = describeModels(filterAndRankModelRows(getProviderModelRows(provider), normalizedQuery), false);
    const items = normalizedQuery ? models : [...describeProfiles(own, query), ...underHeading(own, "models", models)];
    return items.length > 0 ? { items } : { items, notice: { kind: "noMatches" } };
  }

  const all = resolveModelBrowserAllView({ providers, normalizedQuery, isSearchFocused });
  const isAwaited = isLoading && providers.length === 0;
  if (all.kind === "noSearchMatches")
    return { items: [], notice: isAwaited ? { kind: "loading" } : { kind: "noMatches", query: searchQuery.trim() } };
  if (all.kind === "searchResults") return { items: describeModels(all.rows, true) };
  const groups = hasOwnContent ? [] : providers.map(describeProvider);
  const items = [...describeProfiles(profiles, query), ...underHeading(profiles, "providers", groups)];
  const isEmpty = items.length === 0 && !hasOwnContent;
  return isEmpty ? { items, notice: { kind: isAwaited ? "loading" : "noMatches" } } : { items };
}

const none: readonly AgentProfilePickerRow[] = [];

/** By the keys of model rows, in the order of the profiles. */
export function groupProfilesByProviderModel(
  rows: readonly AgentProfilePickerRow[],
): ReadonlyMap<string, readonly AgentProfilePickerRow[]> {
  return Map.groupBy(
    rows.filter(({ modelId }) => modelId.trim()),
    ({ provider, modelId }) => buildModelKey(provider, modelId.trim()),
  );
}

/** A heading is needed only below the profiles. */
function underHeading(
  profiles: readonly AgentProfilePickerRow[] | null,
  section: "providers" | "models",
  items: readonly BrowserItem[],
): readonly BrowserItem[] {
  return profiles?.length && items.length > 0 ? [{ kind: "heading", key: section, section }, ...items] : items;
}

function describeProvider(provider: ProviderSelectorProvider): BrowserItem {
  return { kind: "provider", key: `provider:${provider.id}`, provider };
}

function describeProfiles(
  profiles: readonly AgentProfilePickerRow[] | null,
  { canEditProfiles }: BrowserQuery,
): BrowserItem[] {
  if (!profiles) return [];
  if (profiles.length === 0) return canEditProfiles ? [{ kind: "createProfile", key: "createProfile" }] : [];
  return [
    { kind: "heading", key: "profiles", section: "profiles" },
    ...profiles.map((profile): BrowserItem => ({ kind: "profile", key: `profile:${profile.id}`, profile })),
  ];
}

/** The row that the keyboard moves to; -1 where there is none. It stops at the ends, which may be far apart. */
export function getNextBrowserIndex(
  items: readonly BrowserItem[],
  index: number,
  key: "ArrowUp" | "ArrowDown",
): number {
  const step = key === "ArrowDown" ? 1 : -1;
  let next = index + step;
  while (items[next]?.kind === "heading") next += step;
  if (items[next]) return next;
  return items[index] ? index : items.findIndex(({ kind }) => kind !== "heading");
}

/**
 * The row that Enter chooses until an arrow key leads to another: the best match, or the model that is chosen
 * already.
 */
export function getFirstBrowserIndex(
  items: readonly BrowserItem[],
  { searchQuery, selectedKey }: { searchQuery: string; selectedKey: string },
): number {
  if (searchQuery.trim()) return items.length > 0 ? 0 : -1;
  return items.findIndex(({ key }) => key === selectedKey);
}
