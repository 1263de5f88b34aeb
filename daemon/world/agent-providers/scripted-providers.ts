import {
  AGENT_PROVIDER_DEFINITIONS,
  type AgentProviderDefinition,
  type AgentProviderMode,
} from "../../../src/protocol/provider-catalog.ts";
import { scriptedModels, type ScriptedModel } from "./scripted-models.ts";

/** One whose agents play scripts in place of a model. It needs no program, so it is always ready. */
export interface ScriptedProvider extends AgentProviderDefinition {
  models: readonly ScriptedModel[];
  iconSvg?: string;
  /** What goes wrong when it is looked up. */
  trouble?: "loads for ever" | "fails at first";
}

const modes: readonly AgentProviderMode[] = [
  {
    id: "plan",
    label: "Plan",
    description: "Looks around and says what it would do, but changes nothing",
    icon: "ShieldEllipsis",
    colorTier: "planning",
  },
  {
    id: "ask",
    label: "Always ask",
    description: "Asks before each change",
    icon: "Shield",
    colorTier: "safe",
  },
  {
    id: "edit",
    label: "Accept edits",
    description: "Changes files, and asks before it commits",
    icon: "ShieldCheck",
    colorTier: "moderate",
  },
  {
    id: "all",
    label: "Full access",
    description: "Asks for nothing",
    icon: "ShieldOff",
    colorTier: "dangerous",
    isUnattended: true,
  },
];

/** A page with lines on it. */
const iconSvg =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" ' +
  'stroke-linecap="round" stroke-linejoin="round"><path d="M6 3h9l4 4v14H6z"/><path d="M9 11h7M9 15h7M9 7h3"/></svg>';

const scripted: ScriptedProvider = {
  id: "scripted",
  label: "Scripted",
  description: "Plays scripts in place of a model, with real files and commands",
  defaultModeId: "edit",
  modes,
  models: scriptedModels,
  iconSvg,
};

const sizes = ["", " mini", " large", " preview", " long"];

/** A hundred generations of five, half of which think. */
const manyModels = Array.from({ length: 500 }, (_, index): ScriptedModel => {
  const generation = Math.floor(index / sizes.length) + 1;
  const size = sizes[index % sizes.length]!;
  const { thinkingOptions, defaultThinkingOptionId } = scriptedModels[index % 2]!;
  return {
    id: `atlas-${generation}${size.replace(" ", "-")}`,
    label: `Atlas ${generation}${size}`,
    ...(index === 0 && { isDefault: true }),
    ...(generation % 2 === 0 && { thinkingOptions, defaultThinkingOptionId }),
  };
});

const twice = <Item>(list: readonly Item[]): Item[] => list.flatMap((item) => [item, item]);

/** What providers can be like, for trying out how the app takes it. */
const oddProviders: readonly ScriptedProvider[] = [
  {
    ...scripted,
    id: "without-modes",
    label: "Without modes",
    description: "Has models, but no modes",
    defaultModeId: null,
    modes: [],
  },
  {
    ...scripted,
    id: "many-models",
    label: "Many models",
    description: "Has 500 of them",
    models: manyModels,
  },
  {
    ...scripted,
    id: "everything-twice",
    label: "Everything twice",
    description: "Lists each model, mode and way to think twice",
    modes: twice(modes),
    models: twice(scriptedModels).map((model) => ({
      ...model,
      ...(model.thinkingOptions && { thinkingOptions: twice(model.thinkingOptions) }),
    })),
  },
  {
    ...scripted,
    id: "fails-at-first",
    label: "Fails at first",
    description: "Is ready after somebody has refreshed it",
    trouble: "fails at first",
  },
  {
    ...scripted,
    id: "loads-for-ever",
    label: "Loads for ever",
    description: "Never says what it has",
    trouble: "loads for ever",
  },
];

/** With `all`, the odd ones are there too, and scripts also stand in for the programs of the built-in providers. */
export function listScriptedProviders(all: boolean): readonly ScriptedProvider[] {
  if (!all) return [scripted];
  const standIns = AGENT_PROVIDER_DEFINITIONS.map((provider) => ({ ...provider, models: scriptedModels }));
  return [scripted, ...standIns, ...oddProviders];
}
