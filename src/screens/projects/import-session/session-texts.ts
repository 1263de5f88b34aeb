/*
 * Chooses the words for a session's two text lines and for a list that has nothing in it.
 * Translations come from the i18n instance and not from a hook, so these functions can be called
 * outside of components and use the language set at that moment.
 */
import { i18n } from "@/i18n/i18n";
import type { RecentProviderSessionDescriptor } from "@/protocol/agent-records";

type Texts = Pick<RecentProviderSessionDescriptor, "title" | "firstPromptPreview" | "lastPromptPreview">;

/**
 * With || and not ??, a title of blanks trims to "" and gives way to the first prompt.
 */
export function getSessionTitle({ title, firstPromptPreview }: Omit<Texts, "lastPromptPreview">): string {
  return title?.trim() || firstPromptPreview?.trim() || i18n.t("importSession.preview.untitledSession");
}

/**
 * Where only a first prompt is known, the title and this preview show the same text.
 */
export function getPromptPreview({ lastPromptPreview, firstPromptPreview }: Omit<Texts, "title">): string {
  return lastPromptPreview?.trim() || firstPromptPreview?.trim() || i18n.t("importSession.preview.noPrompt");
}

/** The provider filter's value that lets everything through. */
export const ALL_FILTER_VALUE = "__all__";

export interface EmptyStateInput {
  isLoadingSessions: boolean;
  allQueriesErrored: boolean;
  isQueryingProviders: boolean;
  allQueriesSettled: boolean;
  selectedProvider: string;
  hasQuery: boolean;
  /** Before the provider filter. */
  aggregatedCount: number;
  visibleCount: number;
  totalAlreadyImportedCount: number;
  providerLabelById: ReadonlyMap<string, string>;
}

/**
 * The order decides: a search is named as the reason before the provider filter. With a provider
 * selected, 4 sessions before the filter and none visible, the filter is the reason; with 0 before
 * it, the text depends on whether sessions were already imported.
 */
function describeEmptiness(input: EmptyStateInput): string {
  const { selectedProvider, aggregatedCount, totalAlreadyImportedCount, providerLabelById } = input;
  if (input.hasQuery) return i18n.t("importSession.empty.noMatches");
  if (selectedProvider !== ALL_FILTER_VALUE && aggregatedCount > 0) {
    const provider = providerLabelById.get(selectedProvider) ?? selectedProvider;
    return i18n.t("importSession.empty.noProviderSessions", { provider });
  }
  return i18n.t(`importSession.empty.${totalAlreadyImportedCount > 0 ? "alreadyImported" : "noRecent"}`);
}

/** Whether there is surely nothing to show, and why. */
export function computeEmptyState(input: EmptyStateInput): { showEmptyState: boolean; emptyStateTitle: string } {
  // One condition that fails is enough to hold the message back, so it does not flash up while
  // answers are still to come.
  const showEmptyState =
    !input.isLoadingSessions &&
    !input.allQueriesErrored &&
    input.isQueryingProviders &&
    input.allQueriesSettled &&
    input.visibleCount === 0;
  return { showEmptyState, emptyStateTitle: showEmptyState ? describeEmptiness(input) : "" };
}
