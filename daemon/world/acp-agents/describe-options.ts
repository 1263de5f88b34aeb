import type {
  SessionConfigOption,
  SessionConfigSelect,
  SessionConfigSelectOption,
  SessionModeState,
} from "@agentclientprotocol/sdk";
import type { AgentFeature, AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import type { AgentModeDefinition, AgentSelectOption } from "../../../src/protocol/provider-records.ts";
import type { ProviderOffer } from "../agent-providers/provider-offers.ts";
import { readModels, type SessionModels } from "./older-models.ts";

type Model = ProviderOffer["models"][number];

/** What can be chosen in a session. Older agents have their modes and models apart from the other options. */
export interface SessionOptions {
  configOptions?: readonly SessionConfigOption[] | null;
  modes?: SessionModeState | null;
  models?: SessionModels | undefined;
}

/** What a program has to say of a session that begins, or is taken up again. */
export type SessionAnswer = Omit<SessionOptions, "models"> & Parameters<typeof readModels>[0];

export const readOptions = (answer: SessionAnswer): SessionOptions => ({ ...answer, models: readModels(answer) });

type Select = SessionConfigOption & SessionConfigSelect & { type: "select" };

function findSelect({ configOptions }: SessionOptions, category: string): Select | undefined {
  return configOptions?.find((option) => option.type === "select" && option.category === category) as
    | Select
    | undefined;
}

export const findModelOption = (options: SessionOptions) =>
  findSelect(options, "model") ?? (options.models && toSelect(options.models));
export const findModeOption = (options: SessionOptions) => findSelect(options, "mode");
/** The app shows ways to think beside a model, so that without models they are a choice like any other. */
export const findThinkingOption = (options: SessionOptions) =>
  findModelOption(options) && findSelect(options, "thought_level");

function toSelect({ availableModels, currentModelId: currentValue }: SessionModels): Select {
  const options = availableModels.map(({ modelId: value, ...texts }) => ({ value, ...texts }));
  return { type: "select", id: "model", name: "Model", category: "model", currentValue, options };
}

const withText = (description: string | null | undefined) => (description ? { description } : {});

export function listValues({ options }: SessionConfigSelect): SessionConfigSelectOption[] {
  return options.flatMap((entry) => ("options" in entry ? entry.options : entry));
}

function listSelectOptions(select: SessionConfigSelect): AgentSelectOption[] {
  return listValues(select).map(({ value: id, name: label, description }) => {
    const isDefault = id === select.currentValue;
    return { id, label, ...withText(description), ...(isDefault && { isDefault }) };
  });
}

function listModes(options: SessionOptions): AgentModeDefinition[] {
  const select = findModeOption(options);
  if (!select)
    return (options.modes?.availableModes ?? []).map(({ id, name, description }) => ({
      id,
      label: name,
      ...withText(description),
    }));
  return listValues(select).map(({ value: id, name, description }) => ({ id, label: name, ...withText(description) }));
}

function listFeatures(options: SessionOptions): AgentFeature[] {
  const known = [findModelOption(options), findModeOption(options), findThinkingOption(options)];
  const others = options.configOptions?.filter((option) => !known.some((one) => one === option)) ?? [];
  return others.map((option) => {
    const feature = { id: option.id, label: option.name, ...withText(option.description) };
    if (option.type === "boolean") return { type: "toggle", ...feature, value: option.currentValue };
    return { type: "select", ...feature, value: option.currentValue, options: listSelectOptions(option) };
  });
}

/** How the model thinks that is chosen in the session; the others may do so in other ways, or not at all. */
function describeThinking(options: SessionOptions): Pick<Model, "thinkingOptions" | "defaultThinkingOptionId"> {
  const thinking = findThinkingOption(options);
  return thinking
    ? { thinkingOptions: listSelectOptions(thinking), defaultThinkingOptionId: thinking.currentValue }
    : {};
}

/** The models that are known, with what a session tells of the one that is chosen in it. */
export function learnThinking(known: readonly Model[], options: SessionOptions): Model[] {
  const chosen = findModelOption(options)?.currentValue;
  return known.map((model) => {
    if (model.id !== chosen) return model;
    const { thinkingOptions: _options, defaultThinkingOptionId: _default, ...others } = model;
    return { ...others, ...describeThinking(options) };
  });
}

/** What the provider's next agents can be made with, going by a session that was just opened. */
export function describeOffer(
  options: SessionOptions,
  known: Pick<ProviderOffer, "models">,
): Omit<ProviderOffer, "commands"> {
  const model = findModelOption(options);
  // Until a session says otherwise, the others are taken to be like the one that is chosen.
  const models = (model ? listSelectOptions(model) : []).map((option): Model => {
    const { thinkingOptions, defaultThinkingOptionId } =
      known.models.find(({ id }) => id === option.id) ?? describeThinking(options);
    return { ...option, ...(thinkingOptions && { thinkingOptions, defaultThinkingOptionId }) };
  });
  return {
    models: learnThinking(models, options),
    modes: listModes(options),
    defaultModeId: findModeOption(options)?.currentValue ?? options.modes?.currentModeId ?? null,
    features: listFeatures(options),
  };
}

/** What is chosen in the session. */
export function describeChoice(
  options: SessionOptions,
): Pick<
  AgentSnapshotPayload,
  "model" | "currentModeId" | "availableModes" | "thinkingOptionId" | "effectiveThinkingOptionId" | "features"
> {
  const thinkingOptionId = findThinkingOption(options)?.currentValue ?? null;
  return {
    model: findModelOption(options)?.currentValue ?? null,
    currentModeId: findModeOption(options)?.currentValue ?? options.modes?.currentModeId ?? null,
    availableModes: listModes(options),
    thinkingOptionId,
    effectiveThinkingOptionId: thinkingOptionId,
    features: listFeatures(options),
  };
}
