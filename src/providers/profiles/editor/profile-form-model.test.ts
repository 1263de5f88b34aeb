/*
 * Exercises the form model directly, without React, against a small catalog. The first test takes
 * a new profile through defaults and changes of model, thinking option and provider; the second
 * checks which feature answers count and what becomes of stored values. Within a test, the steps
 * build on the state left by those before them, so their order matters.
 */
import { expect, test, vi } from "vitest";
import type { AgentFeature } from "@/protocol/agent-records";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { AgentProfileFormModel } from "./profile-form-model";

const option = (id: string) => ({ id, label: id });
/**
 * The two models of "a" share just the thinking option "high", "b" has nothing to choose from, and
 * "off" is disabled and must not be offered.
 */
const catalog: ProviderSnapshotEntry[] = [
  {
    provider: "a",
    label: "Alfa",
    status: "ready",
    enabled: true,
    defaultModeId: null,
    models: [
      { provider: "a", id: "small", label: "Small", thinkingOptions: [option("low"), option("high")] },
      {
        provider: "a",
        id: "big",
        label: "Big",
        isDefault: true,
        defaultThinkingOptionId: "high",
        thinkingOptions: [option("high")],
      },
    ],
    modes: [option("ask")],
  },
  { provider: "b", status: "ready", enabled: true, models: [], modes: [] },
  { provider: "off", status: "ready", enabled: false },
];
/**
 * Reports false, so that the second test can show the profile's own true winning over it.
 */
const features: AgentFeature[] = [{ type: "toggle", id: "fast", label: "Fast", value: false }];
const pick = { label: "" };

test("a new profile is filled with the provider's defaults, which its next provider does not inherit", () => {
  const form = new AgentProfileFormModel({ mode: "create", seed: { provider: "a", name: " Reviewer " } });
  // Before the catalog arrives the id serves as the label, and the form can already be saved.
  expect(form.getState()).toMatchObject({ providerDisplay: { label: "a" }, modelId: "", canSubmit: true });
  form.applyProviderCatalog(catalog);
  expect(form.getState()).toMatchObject({ providerDisplay: { label: "Alfa" }, modelDisplay: { label: "Big" } });
  expect(form.getState().providerOptions.map(({ id }) => id)).toEqual(["a", "b"]);
  form.setModel("small", pick);
  // "high" came with Big and is kept because Small offers it too. Further down "low" is dropped,
  // as Big does not have it, and Big's default "high" takes its place.
  expect(form.getState().thinkingOptionId).toBe("high");
  form.setThinking("low", pick);
  form.setModel("big", pick);
  expect(form.getState().submitValue).toEqual({
    name: "Reviewer",
    provider: "a",
    model: "big",
    modeId: "ask",
    thinkingOptionId: "high",
  });
  form.setFeatureValue("fast", true);
  form.setProvider("b", pick);
  // The choices made for "a" are gone, the switch included, and "b" has no defaults to fill in.
  expect(form.getState().submitValue).toEqual({ name: "Reviewer", provider: "b" });
  form.setName("  ");
  expect(form.getState().submitValue).toBeNull();
});

test("switches count for the choice that they were asked for; without an answer what was kept stays", () => {
  const profile = { id: "p", name: "P", provider: "a", model: "gone", featureValues: { fast: true, old: 1 } };
  const form = new AgentProfileFormModel({ mode: "edit", profile });
  const listener = vi.fn<() => void>();
  form.subscribe(listener);
  // Taken before the catalog is known; applying the catalog makes this key out of date.
  const early = form.getState().featureRequestKey!;
  form.applyProviderCatalog(catalog);
  const key = form.getState().featureRequestKey!;
  form.applyFeatures(early, features);
  // The single call comes from the catalog. The early answer returned before publishing anything.
  expect([listener.mock.calls.length, form.getState().features]).toEqual([1, []]);
  form.applyFeaturesUnavailable(key);
  expect(form.getState().submitValue).toMatchObject({ model: "gone", featureValues: { fast: true, old: 1 } });
  form.applyFeatures(key, features);
  expect(form.getState().features).toMatchObject([{ id: "fast", value: true }]);
  // With a real answer "old" is dropped, since the answer does not list it, while "fast" keeps the
  // profile's true.
  expect(form.getState().submitValue?.featureValues).toEqual({ fast: true });
});
