/*
 * Turns what was typed and what the host has offered into the full state of the profile form,
 * without changing either input. deriveProfileForm finds the provider's catalog entry, fills open
 * choices with its defaults, and builds the feature request from the completed choice. The host's
 * answer counts only if its key equals the key of that request, so the defaults have to be settled
 * first. The same completed choice goes into the value to save, so what is shown and what is saved
 * agree.
 */
import { firstOfEach } from "@/base/first-of-each";
import type { AgentFeature } from "@/protocol/agent-records";
import type { DraftCommandConfig } from "@/protocol/provider-messages";
import type { AgentModelDefinition, ProviderSnapshotEntry } from "@/protocol/provider-records";
import type { SelectFieldOption } from "@/ui/select-field/select-field";
import type { SelectFieldDisplay } from "@/ui/select-field/select-field-trigger";
import { filterSelectableModels } from "../../definitions/find-model";
import { applyFeatureValues } from "../../form/feature-values";
import { resolveDefaultModel } from "../../form/model-choice";
import { formatAgentModeLabel, formatThinkingOptionLabel } from "../../models/control-labels";
import type { AgentProfileFields } from "../profile-list";

type Option = SelectFieldOption<string>;

/** What was typed and chosen. Empty: nothing. */
export interface ProfileFormValues {
  name: string;
  icon: string;
  color: string;
  notes: string;
  provider: string;
  modelId: string;
  modeId: string;
  thinkingOptionId: string;
  featureValues: Readonly<Record<string, unknown>>;
  /**
   * The displays hold labels shown earlier. They stand in while the catalog has no entry for the
   * chosen id, as before it arrives.
   */
  providerDisplay: SelectFieldDisplay | null;
  modelDisplay: SelectFieldDisplay | null;
  modeDisplay: SelectFieldDisplay | null;
  thinkingDisplay: SelectFieldDisplay | null;
  isSubmitting: boolean;
  submitError: string | null;
}

/** What the host has told. */
export interface ProfileFormOffers {
  /** Absent until the host has spoken. */
  catalog?: readonly ProviderSnapshotEntry[];
  /** The switches of the choice with this key. */
  answer?: { key: string; features: AgentFeature[] };
}

/**
 * Here modelId, modeId and thinkingOptionId already include the defaults, unlike in the values
 * that went in.
 */
export interface AgentProfileFormState extends ProfileFormValues {
  providerOptions: Option[];
  modelOptions: Option[];
  modeOptions: Option[];
  thinkingOptions: Option[];
  features: AgentFeature[];
  isCatalogKnown: boolean;
  /** What the host is asked for its switches; null without a provider. */
  featureRequest: Omit<DraftCommandConfig, "cwd" | "featureValues"> | null;
  /**
   * Null exactly when featureRequest is null. An answer has to carry this key to be used.
   */
  featureRequestKey: string | null;
  canSubmit: boolean;
  /** Null while it can't be saved. */
  submitValue: AgentProfileFields | null;
}

/**
 * Parts that are not set still keep their place, as join writes undefined as empty text: provider
 * "p" with model "m" and nothing else gives "p|m||". Feature values are not part of the key, so
 * flipping a switch does not make the answer stale.
 */
export function buildFeatureRequestKey(request: AgentProfileFormState["featureRequest"]): string | null {
  return request && [request.provider, request.model, request.modeId, request.thinkingOptionId].join("|");
}

interface Source {
  id: string;
  label: string;
  description?: string;
}

/**
 * The id doubles as the option's value and as the end of its test ID, so it has to be unique
 * within a list. An empty description is left out, just like an absent one.
 */
function listOptions(kind: string, sources: readonly Source[]): Option[] {
  return firstOfEach(sources, ({ id }) => id).map(({ id, label, description }) => ({
    id,
    value: id,
    label,
    ...(description && { description }),
    testID: `agent-profile-${kind}-option-${id}`,
  }));
}

/** The host's own word for it, else what was shown before, else the id. */
function describe(id: string, label: string | undefined, held: SelectFieldDisplay | null): SelectFieldDisplay | null {
  // No id means nothing is chosen, so a held label must not linger. Otherwise, for id "m" without
  // a known label, a held "Model" stays, and with nothing held "m" itself is shown.
  if (!id) return null;
  return label === undefined ? (held ?? { label: id }) : { label };
}

function findModel(models: readonly AgentModelDefinition[], modelId: string): AgentModelDefinition | undefined {
  // The id is trimmed for the lookup, so " m " finds the model "m". An empty id leads to the
  // default model.
  return modelId ? models.find(({ id }) => id === modelId.trim()) : (resolveDefaultModel(models) ?? undefined);
}

/** Fills what was left open with the provider's defaults, and works out all that the form shows. */
export function deriveProfileForm(
  values: ProfileFormValues,
  { catalog, answer }: ProfileFormOffers,
): AgentProfileFormState {
  const { provider, featureValues, isSubmitting } = values;
  // Without a provider or a catalog there is no entry. Models and modes are then empty, and the
  // choices stay as they were given.
  const entry = provider ? catalog?.find((each) => each.provider === provider) : undefined;
  const models = filterSelectableModels(entry?.models) ?? [];
  const modes = entry?.modes ?? [];
  // An empty string marks an open choice, which is why || is used here and not ??. A chosen id
  // stays even if the catalog does not list it.
  const modelId = values.modelId || (resolveDefaultModel(models)?.id ?? "");
  // With modes "a" and "b" and no defaultModeId, an open choice becomes "a". Without an entry it
  // stays empty.
  const modeId = values.modeId || (entry?.defaultModeId ?? modes[0]?.id ?? "");
  const model = findModel(models, modelId);
  const thinkingOptions = model?.thinkingOptions ?? [];
  const defaultThinking = thinkingOptions.find(({ isDefault }) => isDefault) ?? thinkingOptions[0];
  // The order is: the person's choice, the model's own default, the option marked as default, the
  // first option. A model that is not found has no options, so an open choice stays empty.
  const thinkingOptionId = values.thinkingOptionId || (model?.defaultThinkingOptionId ?? defaultThinking?.id ?? "");

  // Spreading an empty string adds nothing, so choices that are still open are absent from both
  // the request and the saved profile.
  const choice = {
    ...(modelId && { model: modelId }),
    ...(modeId && { modeId }),
    ...(thinkingOptionId && { thinkingOptionId }),
  };
  const featureRequest = provider ? { provider, ...choice } : null;
  const featureRequestKey = buildFeatureRequestKey(featureRequest);
  // Going from mode "a" to "b" turns the key "p|m|a|" into "p|m|b|". The old answer no longer
  // fits, and the list is empty until one with the new key comes.
  const features = answer && answer.key === featureRequestKey ? applyFeatureValues(answer.features, featureValues) : [];

  const mode = modes.find(({ id }) => id === modeId);
  const thinking = thinkingOptions.find(({ id }) => id === thinkingOptionId);
  const name = values.name.trim();
  // The catalog is not needed for saving: a name that is more than spaces and a provider are
  // enough, as long as no submit is under way.
  const canSubmit = name !== "" && provider !== "" && !isSubmitting;
  const notes = values.notes.trim();
  return {
    ...values,
    modelId,
    modeId,
    thinkingOptionId,
    providerOptions: listOptions(
      "provider",
      (catalog ?? [])
        .filter(({ enabled }) => enabled)
        .map(({ provider: id, label, description }) => ({ id, label: label || id, description })),
    ),
    modelOptions: listOptions(
      "model",
      models.map(({ id, label, description = id }) => ({ id, label, description })),
    ),
    modeOptions: listOptions(
      "mode",
      modes.map((each) => ({ ...each, label: formatAgentModeLabel(each) })),
    ),
    thinkingOptions: listOptions(
      "thinking",
      thinkingOptions.map((each) => ({ ...each, label: formatThinkingOptionLabel(each) })),
    ),
    features,
    providerDisplay: describe(provider, entry && (entry.label || provider), values.providerDisplay),
    modelDisplay: describe(modelId, models.find(({ id }) => id === modelId)?.label, values.modelDisplay),
    modeDisplay: describe(modeId, mode && formatAgentModeLabel(mode), values.modeDisplay),
    thinkingDisplay: describe(
      thinkingOptionId,
      thinking && formatThinkingOptionLabel(thinking),
      values.thinkingDisplay,
    ),
    isCatalogKnown: catalog !== undefined,
    featureRequest,
    featureRequestKey,
    canSubmit,
    submitValue: canSubmit
      ? {
          name,
          ...(values.icon && { icon: values.icon }),
          ...(values.color && { color: values.color }),
          provider,
          ...choice,
          ...(Object.keys(featureValues).length > 0 && { featureValues }),
          ...(notes && { notes }),
        }
      : null,
  };
}
