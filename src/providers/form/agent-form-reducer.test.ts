/*
 * Drives the form reducer through its actions and compares the four form values. The first test
 * covers where each value comes from when the form fills itself, the second when that happens and
 * when it starts over, the third what a user's choice or a profile changes. The real resolving
 * functions run underneath, so the expected values cover those too.
 */
import { expect, test } from "vitest";
import type { ProviderDefinition } from "../definitions/provider-definitions";
import { INITIAL_AGENT_FORM_STATE, resolveAgentForm, type AgentFormReducerState } from "./agent-form-reducer";
import type { FormPreferences, ProviderPreferences } from "./form-preferences";
import type { Models } from "./model-choice";
import type { AgentFormInitialValues } from "./resolve-form-state";

const option = (id: string) => ({ id, label: id });
const model = (id: string, fields: object = {}) => ({ provider: "a", id, label: id, ...fields });
/**
 * The default is not the first option, so "high" in a result shows that the default was used.
 */
const levels = { thinkingOptions: [option("low"), option("high")], defaultThinkingOptionId: "high" };
const models = [
  model("big", { ...levels, aliases: ["b", "large"] }),
  model("small", { ...levels, isDefault: true }),
  model("plain"),
];
const mode = (id: string) => ({ id, label: id, icon: "Shield", colorTier: "moderate" });
const providerDef: ProviderDefinition = {
  id: "a",
  label: "A",
  description: "",
  defaultModeId: "ask",
  modes: [mode("plan"), mode("ask")],
};

interface Sources {
  providerPreferences?: FormPreferences["providerPreferences"];
  initialValues?: AgentFormInitialValues;
  models?: Models;
  isVisible?: boolean;
}

/**
 * Sends the inputs of a form that has all it needs, so a pending one completes at once unless it
 * is hidden. The initial values are copied to give a new object in each call, as callers do.
 * Asking whether "models" is in the sources lets a test pass null for a list that is still
 * loading.
 */
function receive(state: AgentFormReducerState, { initialValues, isVisible = true, ...sources }: Sources = {}) {
  return resolveAgentForm(state, {
    type: "INPUTS_CHANGED",
    serverId: "s",
    isVisible,
    isCreateFlow: true,
    isPreferencesLoading: false,
    hasSnapshot: true,
    initialValues: initialValues && { ...initialValues },
    preferences: { provider: "a", providerPreferences: sources.providerPreferences },
    providerModelsByProvider: new Map([["a", "models" in sources ? sources.models : models]]),
    allowedProviderMap: new Map([["a", providerDef]]),
  });
}

/**
 * Provider, model, mode, thinking option: the expected arrays below follow this order.
 */
const values = ({ form }: AgentFormReducerState) => [form.provider, form.model, form.modeId, form.thinkingOptionId];

const remember = (preferences: ProviderPreferences) => ({ providerPreferences: { a: preferences } });
// Each row gives a name, the sources and the expected values. In the first, the remembered "b" is
// an alias of big, and the thinking option stored under its other alias "large" is still found,
// which gives big with low. A remembered mode such as "own" is kept although the provider does not
// list it.
test.each<[string, Sources, (string | null)[]]>([
  [
    "what was chosen last, by another id of the model",
    remember({ model: "b", thinkingByModel: { large: "low" } }),
    ["a", "big", "ask", "low"],
  ],
  [
    "the model's own thinking option where none was chosen",
    remember({ model: "big", mode: "own" }),
    ["a", "big", "own", "high"],
  ],
  [
    "nothing for a model without thinking options",
    remember({ model: "plain", thinkingByModel: { plain: "low" } }),
    ["a", "plain", "ask", ""],
  ],
  [
    "a model that is no longer listed",
    remember({ model: "gone", thinkingByModel: { gone: "low" } }),
    ["a", "gone", "ask", ""],
  ],
  ["the provider's default for a model called default", remember({ model: "default" }), ["a", "small", "ask", "high"]],
  ["no model where none was chosen", {}, ["a", "", "ask", ""]],
  [
    "the choice unchecked while the models load",
    { ...remember({ model: "b", thinkingByModel: { b: "x" } }), models: null },
    ["a", "b", "ask", "x"],
  ],
  [
    "no thinking option where the provider has no models",
    { ...remember({ model: "b", thinkingByModel: { b: "x" } }), models: [] },
    ["a", "b", "ask", ""],
  ],
  [
    "what the form was opened with first",
    { ...remember({ model: "plain" }), initialValues: { model: "large", modeId: "fork" } },
    ["a", "big", "fork", "high"],
  ],
  [
    "another provider that the form was opened with",
    { initialValues: { provider: "constructor" } },
    ["constructor", "", "", ""],
  ],
])("the form takes %s", (_, sources, expected) => {
  expect(values(receive(INITIAL_AGENT_FORM_STATE, sources))).toEqual(expected);
});

test("the form fills itself once, and a choice made before that stays", () => {
  // A hidden form records its inputs but does not fill itself.
  const hidden = receive(INITIAL_AGENT_FORM_STATE, { isVisible: false });
  expect(hidden.resolution.status).toBe("pending");
  const chosen = resolveAgentForm(receive(hidden, { isVisible: false }), {
    type: "SET_MODE_FROM_USER",
    modeId: "plan",
  });
  // Shown for the first time it starts anew.
  expect(values(receive(chosen))).toEqual(["a", "", "ask", ""]);

  // Stands for a form that is already shown but still waits for its sources: the inputs are
  // recorded as active while the status is pending.
  const waiting = resolveAgentForm(
    { ...hidden, inputs: { serverId: "s", initialValues: {}, active: true } },
    { type: "SET_MODE_FROM_USER", modeId: "plan" },
  );
  // The inputs equal the recorded ones, so the user's "plan" survives, while model and thinking
  // option come from the preferences.
  const filled = receive(waiting, { initialValues: {}, ...remember({ model: "big" }) });
  expect(values(filled)).toEqual(["a", "big", "plan", "high"]);
  // The very same state object has to come back, even though the models are gone and the initial
  // values are a new object.
  expect(receive(filled, { initialValues: {}, models: null })).toBe(filled);
  // Other initial values start the form over, and the earlier choice of "plan" is dropped with
  // that.
  expect(values(receive(filled, { initialValues: { model: "plain" } }))).toEqual(["a", "plain", "ask", ""]);
});

test("a choice moves what belongs to it and nothing else", () => {
  const offer = {
    provider: "a",
    providerDef,
    providerModels: models,
    providerPrefs: { mode: "plan", thinkingByModel: { small: "low" } },
  };
  const start = receive(INITIAL_AGENT_FORM_STATE, {
    initialValues: { model: "big", modeId: "own", thinkingOptionId: "low" },
  });
  const pick = (modelId: string, state = start) =>
    values(resolveAgentForm(state, { type: "SET_PROVIDER_AND_MODEL_FROM_USER", modelId, ...offer }));
  // "large" is big itself, so the current "low" stays instead of giving way to the default "high".
  expect(pick("large")).toEqual(["a", "big", "own", "low"]);
  // Another model takes the option remembered for it, here "low" for small.
  expect(pick("small")).toEqual(["a", "small", "own", "low"]);
  expect(pick("plain")).toEqual(["a", "plain", "own", ""]);
  expect(pick("")).toEqual(["a", "small", "own", "low"]);
  // The model id is the same but the provider is not, so mode and thinking option are worked out
  // afresh: the remembered "plan" and the model's default "high".
  expect(pick("big", { ...start, form: { ...start.form, provider: "other" } })).toEqual(["a", "big", "plan", "high"]);

  const apply = (profile: object) =>
    values(
      resolveAgentForm(start, {
        type: "APPLY_PROFILE_FROM_USER",
        modelId: "",
        modeId: "",
        thinkingOptionId: "",
        ...offer,
        ...profile,
      }),
    );
  // The unlisted mode "gone" gives way to the provider's default "ask", not to the remembered
  // "plan". The thinking option "own" is taken as the profile has it.
  expect(apply({ modelId: "large", modeId: "gone", thinkingOptionId: "own" })).toEqual(["a", "big", "ask", "own"]);
  // An empty profile gets the default model, the remembered mode and the option remembered for
  // that model.
  expect(apply({})).toEqual(["a", "small", "plan", "low"]);
});
