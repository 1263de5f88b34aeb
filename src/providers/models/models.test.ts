/*
 * Tests the pure functions behind the model, mode and provider pickers: labels, selection, mode
 * switching, provider rows, browser views and readiness. No component is mounted and no host is
 * asked; small builders make the records, and each test overrides just the fields it is about.
 * Provider rows and browser views are tested on the output of
 * buildSelectableProviderSelectorProviders, so a change there can break both tests. The expected
 * texts are the English translations.
 */
import { expect, test } from "vitest";
import type { AgentModelDefinition, ProviderSnapshotEntry } from "@/protocol/provider-records";
import { formatAgentModeLabel, formatThinkingOptionLabel } from "./control-labels";
import { resolveInitialModelBrowserView, resolveModelBrowserAllView } from "./model-browser-view";
import { resolveAgentModelSelection } from "./model-selection";
import { resolveNextAgentModeId, resolveNonPlanningModeId } from "./planning-modes";
import { buildSelectableProviderSelectorProviders, resolveSelectedModelLabel } from "./provider-rows";
import { resolveSubmissionReadiness } from "./submission-readiness";

/**
 * The label is the id in capitals, so an expected "A" shows that a label was used and not the id
 * "a".
 */
const model = (id: string, fields: Partial<AgentModelDefinition> = {}) => ({
  provider: "p",
  id,
  label: id.toUpperCase(),
  ...fields,
});
/**
 * Ready and switched on, but without models, which counts as still loading until a test adds some.
 */
const entry = (provider: string, fields: Partial<ProviderSnapshotEntry> = {}): ProviderSnapshotEntry => ({
  provider,
  status: "ready",
  enabled: true,
  ...fields,
});

// The rows cover an id in camel case, one with a hyphen, a host's label that keeps its hyphen, an
// empty label that is not replaced by the id, and an acronym.
test.each([
  [{ id: "acceptEdits" }, "Accept edits"],
  [{ id: "full-access" }, "Full access"],
  [{ id: "x", label: "Auto-review" }, "Auto-review"],
  [{ id: "x", label: "" }, ""],
  [{ id: "HTTPServer_now" }, "Http server now"],
])("the mode %j reads %s", (mode, label) => {
  expect(formatAgentModeLabel(mode)).toBe(label);
});

test("the highest thinking level is called the same everywhere", () => {
  // The first is recognised by its id, the second by its label although the id is "max"; the third
  // takes the ordinary way.
  const options = [{ id: "X_HIGH" }, { id: "max", label: "x High" }, { id: "think-hard" }];
  expect(options.map(formatThinkingOptionLabel)).toEqual(["Extra high", "Extra high", "Think hard"]);
});

const option = (id: string) => ({ id, label: id });
test.each([
  ["runs under another id", { runtimeModelId: "b" }, "big", "high"],
  ["reports nothing", { runtimeModelId: " " }, "small", null],
  ["is on a model that is not offered", { configuredModelId: "gone" }, "small", null],
  ["is told a level that is not offered", { runtimeModelId: "big", explicitThinkingOptionId: "x" }, "big", "low"],
  ["has no models yet", { models: null, configuredModelId: " own " }, "own", null],
])("an agent that %s", (_, agent, activeModelId, selectedThinkingId) => {
  // Just "big" has thinking levels, with "high" as the default, so a null level in the table means
  // that "small" was selected. The level "x" is not offered and gives "low", the first option,
  // rather than the default.
  const thinking = { thinkingOptions: [option("low"), option("high")], defaultThinkingOptionId: "high" };
  const models = [model("big", { ...thinking, aliases: ["b"] }), model("small", { isDefault: true })];
  // The case is spread last to replace the base values. Unless it says otherwise, the agent
  // reports nothing and is set to "small".
  const asked = { models, runtimeModelId: null, configuredModelId: "small", explicitThinkingOptionId: null, ...agent };
  expect(resolveAgentModelSelection(asked)).toMatchObject({ activeModelId, selectedThinkingId });
});

test("switching modes goes round, and out of planning", () => {
  // Two of the three are for planning, one by the end of its id and one by its colour tier, so
  // "ask" is the only way out of planning.
  const modes = [{ id: "x#plan" }, { id: "ask" }, { id: "deep", colorTier: "planning" }];
  const next = (selectedMode: string | null) => resolveNextAgentModeId({ modeOptions: modes, selectedMode });
  // Neither "gone" nor null is listed. Both count as the first mode, at index 0, and so lead to
  // "ask" at index 1.
  expect([next("ask"), next("deep"), next("gone"), next(null)]).toEqual(["deep", "x#plan", "ask", "ask"]);
  // The slice leaves "ask" alone, and a single mode has no successor.
  expect(resolveNextAgentModeId({ modeOptions: modes.slice(1, 2), selectedMode: "ask" })).toBeUndefined();
  expect([resolveNonPlanningModeId(modes, "deep"), resolveNonPlanningModeId([], "ask")]).toEqual(["ask", null]);
});

test("providers are shown with what is known of their models", () => {
  // Each entry takes another path: switched off, no selectable model, known models in spite of an
  // error, ready without models, and one provider listed twice.
  const providers = buildSelectableProviderSelectorProviders([
    entry("off", { enabled: false }),
    entry("none", { models: [model("x", { isSelectable: false })] }),
    entry("twice", { status: "error", models: [model("a"), model("a", { label: "Later" })] }),
    entry("waits"),
    entry("fails", { status: "unavailable" }),
    entry("fails", { error: "again" }),
  ]);
  const described = providers.map(({ id, modelSelection: selection }) => [
    id,
    selection.kind === "models"
      ? selection.rows.map(({ modelLabel, favoriteKey }) => [modelLabel, favoriteKey])
      : selection.kind,
  ]);
  expect(described).toEqual([
    ["none", [["Default model", "none:"]]],
    ["twice", [["A", "twice:a"]]],
    ["waits", "loading"],
    ["fails", "error"],
  ]);
  const label = (selectedProvider: string, selectedModel: string) =>
    resolveSelectedModelLabel({ providers, selectedProvider, selectedModel, isLoading: false });
  // In turn: no model chosen, so the first row's label; an unlisted model, by its trimmed id; no
  // provider; a provider whose models are still loading.
  expect([label("twice", ""), label("twice", " own "), label("", "a"), label("waits", "a")]).toEqual([
    "A",
    "own",
    "Select model",
    "Loading models...",
  ]);
});

test("the browser opens where the choice is, and finds models of all providers", () => {
  const providers = buildSelectableProviderSelectorProviders([
    entry("a", { label: "Alfa", models: [model("sonata"), model("opera")] }),
    entry("b", { label: "Beta", models: [model("opera-2")] }),
  ]);
  // Provider "a" is selected in each call, so the results differ by the list, the profiles and the
  // model alone.
  const open = (list: typeof providers, hasProfiles: boolean, selectedModel = "sonata") =>
    resolveInitialModelBrowserView({ providers: list, selectedProvider: "a", selectedModel, hasProfiles }).kind;
  expect([open(providers, false), open(providers, true), open(providers, false, "")]).toEqual([
    "provider",
    "all",
    "all",
  ]);
  // Only "b" is left. It opens although "a" is selected and there are profiles.
  expect(open(providers.slice(1), true)).toBe("provider");

  const search = (normalizedQuery: string, isSearchFocused = false) => {
    const view = resolveModelBrowserAllView({ providers, normalizedQuery, isSearchFocused });
    return view.kind === "searchResults" ? view.rows.map(({ modelId }) => modelId) : view.kind;
  };
  expect([search(""), search("", true)]).toEqual(["browse", ["sonata", "opera", "opera-2"]]);
  // "beta op" needs both the provider's label and the model's to match, which rules out the
  // "opera" of Alfa.
  expect([search("opera"), search("beta op"), search("xyz")]).toEqual([
    ["opera", "opera-2"],
    ["opera-2"],
    "noSearchMatches",
  ]);
});

test("says what is missing before an agent can be made, the first thing first", () => {
  // Passes every check. Each case below spoils one or two fields, and two at once show which check
  // comes first.
  const ready = {
    text: "Go",
    allowsEmptyAutoSubmit: false,
    providerCount: 1,
    selection: { provider: "p", modelId: "m", availableModels: [model("m")], isModelLoading: false },
    workspaceDirectory: "/w",
    hasClient: true,
  };
  const missing = (fields: object) => {
    const readiness = resolveSubmissionReadiness({ ...ready, ...fields });
    // Gives true or the reason, so that one comparison covers both outcomes.
    return readiness.ok || readiness.reason;
  };
  expect(missing({})).toBe(true);
  expect(missing({ text: " ", providerCount: 0 })).toBe("Write a message first");
  // An empty string still overrides the selection's "p"; only a missing field would leave that in
  // force.
  expect(missing({ autoSubmitConfig: { provider: "" } })).toBe("Select model");
  expect(missing({ autoSubmitConfig: { model: "" } })).toBe("Select a model first");
  // A missing model is no obstacle when the provider lists none.
  expect(missing({ selection: { ...ready.selection, modelId: "", availableModels: [] } })).toBe(true);
  expect(missing({ workspaceDirectory: null, hasClient: false })).toBe("This workspace has no folder");
});
