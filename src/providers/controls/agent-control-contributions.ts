/*
 * Turns what can be chosen for an agent into a flat list of command center entries. Small
 * functions list the choices of one control each in a common shape; the builder puts them into
 * ranked groups, drops repeated ids and adds the group's label, keywords and test id. Running an
 * entry calls the matching callback of the source, so nothing is stored here, and what counts as
 * selected comes from the source anew with each build.
 */
import type { TFunction } from "i18next";
import { firstOfEach } from "@/base/first-of-each";
import type { AgentFeature } from "@/protocol/agent-records";
import type { AgentModeDefinition, AgentSelectOption } from "@/protocol/provider-records";
import type { CommandCenterContribution, CommandCenterIcon } from "@/ui/commands/command-center-registry";
import type { ProviderDefinition } from "../definitions/provider-definitions";
import { formatAgentModeLabel, formatThinkingOptionLabel } from "../models/control-labels";
import {
  FAST_MODE_FEATURE_ID,
  isPlanningAgentMode,
  PLAN_MODE_FEATURE_ID,
  resolveNonPlanningModeId,
} from "../models/planning-modes";
import { getProviderModelRows, type ProviderSelectorProvider } from "../models/provider-rows";

/** What can be chosen for an agent, be it there already or not. */
export interface AgentControlCommandSource {
  /**
   * Goes into the test ids. Those of models carry it alone, those of the other groups the ownerKey
   * too.
   */
  serverId: string;
  /** The agent, or the tab in which one is made. */
  ownerKey: string;
  /** Without one, only models are on offer. */
  provider: string | null;
  /**
   * Searched for the provider's default mode, which helps to decide where leaving plan mode leads.
   */
  providerDefinitions: readonly ProviderDefinition[];
  /**
   * A model is named by provider and id together, both when it is chosen and when it is compared
   * with the current one.
   */
  models: {
    providers: readonly ProviderSelectorProvider[];
    selectedProvider: string | null;
    selectedModelId: string | null;
    select: (provider: string, modelId: string) => void;
  };
  /**
   * With fewer than two options the group stays empty.
   */
  thinking: {
    options: readonly AgentSelectOption[];
    selectedId: string | null;
    select: (optionId: string) => void;
  };
  /**
   * Without it there are no mode entries, and plan mode can be offered through a feature switch
   * alone.
   */
  modes?: {
    options: readonly AgentModeDefinition[];
    selectedId: string | null;
    select: (modeId: string) => void;
  };
  /**
   * Of these, the toggles for plan mode and fast mode are looked up by their ids; other features
   * give no entries.
   */
  features: { list: readonly AgentFeature[]; set: (featureId: string, value: boolean) => void };
}

/** Always the same component for the same thing, or the command center draws its list anew. */
export interface AgentControlIcons {
  provider: (provider: string) => CommandCenterIcon;
  thinking: CommandCenterIcon;
  planMode: CommandCenterIcon;
  mode: (modeId: string) => CommandCenterIcon;
  feature: (icon: string | undefined) => CommandCenterIcon;
}

type Source = AgentControlCommandSource & { icons: AgentControlIcons };

interface Choice {
  /**
   * Has to be unique within its group, as a later choice with the same id is dropped.
   */
  id: string;
  /** Below the group's name. */
  path: readonly string[];
  /**
   * Searched in addition to the group's own keywords.
   */
  keywords?: readonly string[];
  icon: CommandCenterIcon;
  /**
   * A selected choice stays in the list, but running it does nothing.
   */
  selected: boolean;
  select: () => void;
}

interface Group {
  id: string;
  /**
   * Handed on as groupRank. The fractions place an agent's other controls after the models at 1
   * and before whatever may stand at 2.
   */
  rank: number;
  label: string;
  /** What else people call it. */
  keywords: string;
  /** The ids of the control's choices begin with it. */
  testId: string;
  /**
   * If empty, the group adds no entries and so leaves no trace in the result.
   */
  choices: readonly Choice[];
}

/** All that can be chosen for an agent, as entries of the command center: found once something is typed. */
export function buildAgentControlContributions(source: Source, t: TFunction): CommandCenterContribution[] {
  // The models come first and need no provider, because choosing one is also what settles the
  // provider.
  const { serverId, ownerKey } = source;
  const groups: Group[] = [
    {
      id: "models",
      rank: 1,
      label: t("shell.commandCenter.modelGroupLabel"),
      keywords: t("shell.commandCenter.modelSearchKeywords"),
      testId: `command-center-model-${serverId}`,
      choices: listModels(source),
    },
  ];
  if (source.provider)
    groups.push(
      {
        id: "thinking",
        rank: 1.1,
        label: t("shell.commandCenter.thinkingGroupLabel"),
        keywords: t("shell.commandCenter.thinkingSearchKeywords"),
        testId: `command-center-thinking-${serverId}:${ownerKey}`,
        choices: listThinkingOptions(source),
      },
      {
        id: "modes",
        rank: 1.2,
        label: t("shell.commandCenter.modeGroupLabel"),
        keywords: t("shell.commandCenter.modeSearchKeywords"),
        testId: `command-center-mode-${serverId}:${ownerKey}`,
        choices: listModes(source),
      },
      {
        id: "plan-mode",
        rank: 1.3,
        label: t("shell.commandCenter.planModeGroupLabel"),
        keywords: t("shell.commandCenter.planModeSearchKeywords"),
        testId: `command-center-plan-${serverId}:${ownerKey}`,
        choices: listPlanModes(source, t),
      },
      {
        id: "fast-mode",
        rank: 1.4,
        label: t("shell.commandCenter.fastModeGroupLabel"),
        keywords: t("shell.commandCenter.fastModeSearchKeywords"),
        testId: `command-center-fast-${serverId}:${ownerKey}`,
        choices: listSwitch(source, FAST_MODE_FEATURE_ID, t),
      },
    );
  // In the group "modes" a choice "ask" becomes the entry "modes:ask", and its test id ends in
  // ":ask". The rank is counted after repeated ids are gone, so it has no gaps.
  return groups.flatMap(({ id: group, rank: groupRank, label, keywords, testId, choices }) =>
    // A host may list the same thing twice. The first one counts.
    firstOfEach(choices, ({ id }) => id).map(
      ({ id, path, keywords: own = [], icon, selected, select }, rank): CommandCenterContribution => ({
        id: `${group}:${id}`,
        group,
        groupRank,
        rank,
        keywords: [keywords, ...own],
        visibility: "query",
        // The host is not asked again for what the agent already has.
        run: () => {
          if (!selected) select();
        },
        presentation: { kind: "choice", path: [label, ...path], icon, selected, testId: `${testId}:${id}` },
      }),
    ),
  );
}

/**
 * The provider's id is part of the entry's id, so that one model offered by two providers stays
 * two entries instead of being taken for a repeat.
 */
function listModels({ models, icons }: Source): Choice[] {
  const { providers, selectedProvider, selectedModelId, select } = models;
  // Rows without a model id are left out, since there would be nothing to hand to select.
  return providers.flatMap((provider) =>
    getProviderModelRows(provider)
      .filter(({ modelId }) => modelId)
      .map(({ modelId, modelLabel }) => ({
        id: `${provider.id}:${modelId}`,
        path: [provider.label, modelLabel],
        keywords: [modelId],
        icon: icons.provider(provider.id),
        selected: selectedProvider === provider.id && selectedModelId === modelId,
        select: () => select(provider.id, modelId),
      })),
  );
}

function listThinkingOptions({ thinking, icons }: Source): Choice[] {
  const { options, selectedId, select } = thinking;
  // A single option leaves nothing to choose.
  if (options.length < 2) return [];
  return options.map((option) => ({
    id: option.id,
    path: [formatThinkingOptionLabel(option)],
    icon: icons.thinking,
    selected: option.id === selectedId,
    select: () => select(option.id),
  }));
}

/**
 * Planning modes are filtered out here: plan mode has a group of its own, where it is turned on
 * and off.
 */
function listModes({ modes, icons }: Source): Choice[] {
  if (!modes) return [];
  return modes.options
    .filter((mode) => !isPlanningAgentMode(mode))
    .map((mode) => ({
      id: mode.id,
      path: [formatAgentModeLabel(mode)],
      icon: icons.mode(mode.id),
      selected: mode.id === modes.selectedId,
      select: () => modes.select(mode.id),
    }));
}

/**
 * The common form of a feature toggle and of a pair of modes, so that both can be listed as on and
 * off.
 */
interface Switch {
  icon: CommandCenterIcon;
  isOn: boolean;
  /**
   * Gets the state that is wanted, not a request to flip the current one.
   */
  turn: (isOn: boolean) => void;
}

/**
 * Exactly one of the two is selected, so there is one that does something when run.
 */
function listOnAndOff({ icon, isOn, turn }: Switch, t: TFunction): Choice[] {
  const on = { id: "on", path: [t("shell.commandCenter.settingOn")], icon, selected: isOn, select: () => turn(true) };
  const off = {
    id: "off",
    path: [t("shell.commandCenter.settingOff")],
    icon,
    selected: !isOn,
    select: () => turn(false),
  };
  return [on, off];
}

function listSwitch({ features, icons }: Source, featureId: string, t: TFunction): Choice[] {
  // The type is checked too: a feature with the right id that is no toggle can't be set to true or
  // false.
  const feature = features.list.find(({ id, type }) => id === featureId && type === "toggle");
  if (!feature) return [];
  const turn = (isOn: boolean) => features.set(featureId, isOn);
  // Anything but true counts as off.
  return listOnAndOff({ icon: icons.feature(feature.icon), isOn: feature.value === true, turn }, t);
}

/** Some providers plan by a switch, others in a mode of its own. */
function listPlanModes(source: Source, t: TFunction): Choice[] {
  const { provider, providerDefinitions, modes, icons } = source;
  // The switch goes first: where the provider has one, modes are not consulted for this group.
  const bySwitch = listSwitch(source, PLAN_MODE_FEATURE_ID, t);
  const planning = modes?.options.find(isPlanningAgentMode);
  // May be undefined if the selected mode is not among the options. Plan mode then counts as off.
  const current = modes?.options.find(({ id }) => id === modes.selectedId);
  if (bySwitch.length > 0 || !modes || !planning) return bySwitch;
  const definition = providerDefinitions.find(({ id }) => id === provider);
  // Modes know no "off", so turning plan mode off means selecting another mode. With "ask" and
  // "plan" on offer, on selects "plan" and off selects the mode found here.
  const other = resolveNonPlanningModeId(modes.options, definition?.defaultModeId);
  // With no mode to go back to, "off" could do nothing, so neither entry is offered.
  if (other === null) return [];
  const turn = (isOn: boolean) => modes.select(isOn ? planning.id : other);
  return listOnAndOff({ icon: icons.planMode, isOn: current !== undefined && isPlanningAgentMode(current), turn }, t);
}
