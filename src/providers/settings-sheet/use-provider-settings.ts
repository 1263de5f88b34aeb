/*
 * Joins the snapshot of what the host's providers offer with the config that holds the person's
 * own models, and adds the actions to refresh, add and remove. Both changes go the same way: first
 * the config is changed, then the host is asked to look at this provider again. Removed models are
 * remembered here so that they stay hidden in between.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { shallow } from "zustand/shallow";
import { toErrorMessage } from "@/base/error-message";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { useToast } from "@/ui/overlays/toast";
import { resolveProviderDiscoveredModels, type DiscoveredModelsCache } from "../definitions/discovered-models";
import { resolveProviderLabel } from "../definitions/provider-definitions";
import { useProvidersSnapshot } from "../snapshot/use-providers-snapshot";
import { buildModelAddition, buildModelRemoval, listCustomModels } from "./custom-models";

/** One provider of a host as its settings show it, and what can be done to it. */
export function useProviderSettings(serverId: string, provider: string, isActive: boolean) {
  const { t } = useTranslation();
  const toast = useToast();
  const { entries, refresh, isRefreshing } = useProvidersSnapshot(serverId, { enabled: isActive });
  const { config, changeConfig } = useDaemonConfig(serverId);
  const [removingId, setRemovingId] = useState<string | null>(null);
  // The models resolved last, handed back to the resolver at the next render. It is set during
  // render, so the comparison before it is what keeps the hook from rendering without end.
  const [lastModels, setLastModels] = useState<DiscoveredModelsCache | null>(null);
  // Nothing is taken out of this list; an item stops counting once the fetch time differs. A model
  // removed at fetch A is hidden while the entry is from A or is loading. If a finished fetch B
  // still lists it, it shows again, as one that the host found itself.
  const [removed, setRemoved] = useState<{ id: string; fetchedAt: string | undefined }[]>([]);

  const entry = entries?.find((known) => known.provider === provider);
  const isLoading = entry?.status === "loading";
  const { models, cache } = resolveProviderDiscoveredModels({
    serverId,
    provider,
    currentModels: entry?.models,
    providerSnapshotRefreshing: isLoading,
    previousCache: lastModels,
  });
  // Each model stays the same object until the host sends others, so this comes to rest at once.
  if (!shallow(cache?.models, lastModels?.models)) setLastModels(cache);
  // Until it has looked again, the host goes on listing what the person has just removed.
  const isListedStill = (id: string) =>
    removed.some((model) => model.id === id && (isLoading || model.fetchedAt === entry?.fetchedAt));
  const discovered = models.filter(({ id }) => !isListedStill(id));

  async function refreshModels() {
    try {
      await refresh([provider]);
    } catch (error) {
      toast.error(t("settings.providers.models.failedToRefresh", { reason: toErrorMessage(error) }));
    }
  }

  async function removeModel(id: string) {
    setRemovingId(id);
    try {
      // Built from the newest config and not from that of this render, so that removals in quick
      // succession don't undo each other.
      await changeConfig((newest) => buildModelRemoval(newest, provider, id));
      // Only once the host has taken the change: a refused removal skips this, and the model stays
      // visible.
      setRemoved((before) => [...before, { id, fetchedAt: entry?.fetchedAt }]);
      // Catches its own failure, so a removal that worked is not reported as failed when just the
      // refresh did.
      await refreshModels();
    } catch (error) {
      toast.error(t("settings.providers.models.failedToRemove", { reason: toErrorMessage(error) }));
    } finally {
      // A second removal may have begun meanwhile. If "a" ends while "b" is marked, the mark stays
      // for "b".
      setRemovingId((current) => (current === id ? null : current));
    }
  }

  /** Fails as the host does. */
  async function addModel(id: string) {
    await changeConfig((newest) => buildModelAddition(newest, provider, id));
    // Not refreshModels, which would turn a failure into a toast and keep it from the caller.
    await refresh([provider]);
  }

  const fallbacks = {
    error: t("settings.providers.diagnostic.unknownError"),
    unavailable: t("settings.providers.statuses.notInstalled"),
  };
  // Only these two statuses give a fallback, and without one no error is returned, even if the
  // entry has a text. An empty text from the host gives way to the fallback.
  const fallback = entry && (entry.status === "error" || entry.status === "unavailable") && fallbacks[entry.status];
  return {
    provider,
    title: resolveProviderLabel(provider, entries),
    discovered,
    custom: listCustomModels(config, provider),
    fetchedAt: entry?.fetchedAt,
    isLoading,
    /** Why the provider can't be used. */
    error: fallback ? entry.error || fallback : undefined,
    isMissing: entry?.status === "unavailable",
    isRefreshing: isRefreshing || isLoading,
    removingId,
    refreshModels,
    removeModel,
    addModel,
  };
}

/**
 * Taken from the hook itself, so the components that receive the settings follow any change of its
 * result.
 */
export type ProviderSettings = ReturnType<typeof useProviderSettings>;
