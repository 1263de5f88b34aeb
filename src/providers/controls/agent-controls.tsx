/*
 * Gathers what one agent runs with and hands it to its controls. The agent and its modes come from
 * the session store, the offer of its provider from useKnownProvider, and both are joined here
 * into a model, thinking, mode and feature choice. The result goes out twice, to the command
 * center registration and to ControlledAgentControls, so a change to one choice usually has to be
 * made for both. What the user picks travels back through the functions of useAgentChanges, which
 * need the client of the same session.
 */
import { dequal } from "dequal";
import { memo, useMemo } from "react";
import { firstOfEach } from "@/base/first-of-each";
import type { AgentModeDefinition } from "@/protocol/provider-records";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useSessionStore } from "@/session/use-session-store";
import { shallow } from "zustand/shallow";
import { filterSelectableModels } from "../definitions/find-model";
import { buildProviderDefinitions } from "../definitions/provider-definitions";
import { resolveAgentModelSelection, resolveUnlistedModelId } from "../models/model-selection";
import { buildSelectableProviderSelectorProviders } from "../models/provider-rows";
import { useAgentProfilePicker } from "../profiles/use-agent-profile-picker";
import { AgentControlCommandCenterRegistration } from "./agent-control-command-center-registration";
import { selectAgentControlsSlice } from "./agent-controls-slice";
import { ControlledAgentControls } from "./controlled-agent-controls";
import { useAgentChanges } from "./use-agent-changes";
import { useKnownProvider } from "./use-known-provider";
import { useProfileActions } from "./use-profile-actions";

/**
 * The two ids work as a pair: sessions are kept by server, and agents by their id within a
 * session.
 */
interface Props {
  serverId: string;
  agentId: string;
  /** A list has closed: the message field may have the focus again. */
  onDropdownClose?: () => void;
  isCompactLayout?: boolean;
}

/**
 * Shared constants, so that falling back to them yields the same array on each render.
 */
const noModes: readonly AgentModeDefinition[] = [];
const noFeatures: [] = [];

/** What an agent runs with. Each change goes to its host at once. */
export const AgentControls = memo(function AgentControls(props: Props) {
  const { serverId, agentId, onDropdownClose, isCompactLayout } = props;
  // Compared field by field, so a store update that leaves these fields as they were causes no
  // render.
  const agent = useSessionStore((state) => selectAgentControlsSlice(state, serverId, agentId), shallow);
  // Compared by content, because an equal list of modes may arrive as a new array.
  const ownModes = useSessionStore(
    ({ sessions }) => sessions.get(serverId)?.agents.get(agentId)?.availableModes ?? noModes,
    dequal,
  );
  const client = useSessionStore(({ sessions }) => sessions.get(serverId)?.client ?? null);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const provider = agent?.provider;
  const known = useKnownProvider(serverId, agent?.cwd, provider);
  const { entry, isLoading, isRefreshing, refresh, refetchIfStale } = known;

  // Rebuilt when the entry changes. It covers one provider at most, the agent's own, and without
  // an entry the lists are built from nothing. modeIds stays null until the entry is ready and has
  // modes, which keeps "not yet known" apart from an empty list.
  const offer = useMemo(() => {
    const entries = entry ? [entry] : [];
    return {
      models: filterSelectableModels(entry?.models),
      selectorProviders: buildSelectableProviderSelectorProviders(entries),
      definitions: buildProviderDefinitions(entries),
      modeIds: entry?.status === "ready" && entry.modes ? entry.modes.map(({ id }) => id) : null,
    };
  }, [entry]);
  // Asked twice below, with different lists. Take a model that the provider still lists but that
  // the filter drops: the offered models yield its id, so isOffered is false, while the full list
  // yields null, so the model does not count as unlisted and is resolved from the full list.
  const findUnlisted = (models: typeof offer.models) =>
    resolveUnlistedModelId(models, agent?.runtimeModelId, agent?.model);
  // What is offered to nobody any more still has its name and its own thinking options.
  const isOffered = findUnlisted(offer.models) === null;
  // Null while there is no entry, which is not the same as a provider with an empty list.
  const allModels = entry?.models ?? null;
  const unlistedModelId = findUnlisted(allModels);
  // The shorter list is used as long as it covers the agent's model; otherwise the full one, which
  // may still describe it.
  const selection = resolveAgentModelSelection({
    models: isOffered ? offer.models : allModels,
    runtimeModelId: agent?.runtimeModelId,
    configuredModelId: agent?.model,
    explicitThinkingOptionId: agent?.thinkingOptionId,
  });
  const { thinkingOptions, selectedThinkingId } = selection;
  // An id that even the full list lacks goes before whatever the resolver found in that list.
  const activeModelId = unlistedModelId ?? selection.activeModelId;
  // A model that is no longer offered is passed as null, so its id is not put forward for
  // remembering.
  const { selectModel, selectThinkingOption, setFeature, selectMode } = useAgentChanges({
    client,
    agentId,
    provider,
    rememberedModelId: isOffered ? activeModelId : null,
  });

  // The device keeps no modes of an agent: until its host has told them, those of its provider stand in their place.
  const areModesKnown = ownModes.length > 0;
  const profiles = useAgentProfilePicker({
    serverId,
    availableProviders: provider ? [provider] : [],
    // The agent's own modes are preferred to its provider's: the provider lists none while the host is looking at it
    // again.
    target: { kind: "agent", agentId, availableModeIds: areModesKnown ? ownModes.map(({ id }) => id) : offer.modeIds },
  });
  // The editor is drawn on its own, and the other actions are spread into the model control. This
  // is the last hook: the return for a missing agent has to stay below it, as hooks must run in
  // the same order on each render.
  const { editor, ...profileActions } = useProfileActions(serverId, profiles !== null);

  // A profile may still be open in its editor.
  if (!agent) return editor;
  // A client alone is not enough, since it can be there while its host is not connected.
  const disabled = client === null || !isConnected;
  const modeOptions = firstOfEach(areModesKnown ? ownModes : (entry?.modes ?? noModes), ({ id }) => id);
  // With neither own nor provider modes there is no mode control at all. If the agent has told
  // none and its provider lists three, those three are shown but can't be chosen; once the agent's
  // own arrive, the connection alone decides.
  const mode =
    modeOptions.length > 0
      ? {
          provider: agent.provider,
          providerDefinitions: offer.definitions,
          modeOptions,
          selectedModeId: agent.currentModeId,
          onSelectMode: selectMode,
          disabled: disabled || !areModesKnown,
        }
      : null;
  // Both a false condition and a missing list fall through to the empty array, so options is an
  // array in each case.
  const thinking = {
    // An unlisted model has no known options, and those of another one don't fit it.
    options: (unlistedModelId === null && thinkingOptions) || [],
    selectedId: selectedThinkingId,
    onSelect: selectThinkingOption,
  };
  const features = { features: agent.features ?? noFeatures, onSetFeature: setFeature };
  // The toolbar can disable the modes by themselves, but the command center has one enabled flag
  // for everything. While just the provider's modes are known it therefore gets an empty list of
  // them.
  return (
    <>
      <AgentControlCommandCenterRegistration
        sourceId={`agent:${serverId}:${agentId}`}
        enabled={!disabled}
        controls={{
          serverId,
          ownerKey: agentId,
          provider: agent.provider,
          providerDefinitions: offer.definitions,
          models: {
            providers: offer.selectorProviders,
            selectedProvider: agent.provider,
            selectedModelId: activeModelId,
            // The provider is dropped, because the agent keeps the one it has; canSwitchProvider
            // below says the same to the toolbar.
            select: (_provider, modelId) => selectModel(modelId),
          },
          thinking: { options: thinking.options, selectedId: selectedThinkingId, select: selectThinkingOption },
          modes: {
            options: areModesKnown ? modeOptions : noModes,
            selectedId: agent.currentModeId,
            select: selectMode,
          },
          features: { list: features.features, set: setFeature },
        }}
      />
      {editor}
      <ControlledAgentControls
        model={{
          providers: offer.selectorProviders,
          selectedProvider: agent.provider,
          selectedModel: activeModelId ?? "",
          onSelect: (_provider, modelId) => selectModel(modelId),
          isLoading: isLoading || entry?.status === "loading",
          modelName: activeModelId === null ? undefined : (unlistedModelId ?? selection.displayModel),
          serverId,
          disabled,
          profiles,
          onApplyProfile: profiles?.applyProfile,
          ...profileActions,
          // Runs on each opening and leaves it to refetchIfStale whether to fetch. A retry calls
          // refresh for the given provider instead, and its failure ends as a warning in the
          // console rather than as an unhandled rejection.
          onOpen: () => refetchIfStale(agent.provider),
          onRetryProvider: (id) =>
            void refresh([id]).catch((error: unknown) => console.warn("[AgentControls] refresh failed", error)),
          isRetryingProvider: isRefreshing,
        }}
        canSwitchProvider={false}
        thinking={thinking}
        mode={mode}
        features={features}
        disabled={disabled}
        onDropdownClose={onDropdownClose}
        isCompactLayout={isCompactLayout}
      />
    </>
  );
});
