import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { filterSelectableModels, findModelByReference } from "@/providers/definitions/find-model";
import type { FormPreferences } from "@/providers/form/form-preferences";

/** How much each model was last told to think, so that it is chosen again after trying another. */
export class ThinkingDrafts {
  readonly #options = new Map<string, string>();

  get(provider: string, modelId: string): string {
    return this.#options.get(keyOf(provider, modelId)) ?? "";
  }

  set(provider: string, modelId: string, optionId: string): void {
    this.#options.set(keyOf(provider, modelId), optionId);
  }

  /** Takes up what is remembered from other forms, where this one has nothing of its own. */
  seed({ providerPreferences = {} }: FormPreferences): void {
    for (const [provider, { thinkingByModel = {} }] of Object.entries(providerPreferences)) {
      for (const [modelId, optionId] of Object.entries(thinkingByModel)) this.#seed(provider, modelId, optionId);
    }
  }

  /** What is remembered under another id of a model counts for its own. */
  canonicalize(entries: readonly ProviderSnapshotEntry[]): void {
    for (const { provider, models: all } of entries) {
      const models = filterSelectableModels(all) ?? [];
      for (const model of models) {
        const known = model.aliases?.find(
          (alias) => findModelByReference(models, alias) === model && this.get(provider, alias),
        );
        if (known) this.#seed(provider, model.id, this.get(provider, known));
      }
    }
  }

  #seed(provider: string, modelId: string, optionId: string): void {
    if (!this.#options.has(keyOf(provider, modelId))) this.set(provider, modelId, optionId);
  }
}

const keyOf = (provider: string, modelId: string) => `${provider}:${modelId}`;
