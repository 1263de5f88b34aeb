/*
 * Checks the pure logic behind the controls, without rendering: which density a width leads to,
 * which rows the model browser lists and how the arrow keys move over them, and which entries the
 * command center offers. The expected values are exact, so a change to a width constant, a row key
 * or the order of entries shows up here. The fixtures for rows and providers are shared by the
 * browser and command center tests.
 */
import { expect, test, vi } from "vitest";
import type { AgentFeature } from "@/protocol/agent-records";
import { i18n } from "@/i18n/i18n";
import type { ProviderModelRow, ProviderSelectorProvider } from "../models/provider-rows";
import { buildAgentControlContributions } from "./agent-control-contributions";
import {
  resolveComposerControlDensity,
  type ComposerControlDensity,
  type ComposerControlInventory,
} from "./control-density";
import { describeBrowser, getFirstBrowserIndex, getNextBrowserIndex } from "./model-browser/browser-items";

// The widths sit right at the limits. "Full" is estimated at 120 + 102 + 150 and two gaps of 4, so
// 380, and "condensed" at 96 + 28 + 132 and the same gaps, so 264. With the margin of 12, full
// holds from 368 and returns at 392, condensed holds from 252, and tight gives way at 276. From
// "full", the limit for condensed is the bare 264, hence tight at 263.
test.each<[ComposerControlDensity, number, ComposerControlDensity]>([
  ["full", 368, "full"],
  ["full", 367, "condensed"],
  ["full", 263, "tight"],
  ["condensed", 391, "condensed"],
  ["condensed", 392, "full"],
  ["condensed", 251, "tight"],
  ["tight", 275, "tight"],
  ["tight", 276, "condensed"],
])("%s controls in a width of %i become %s", (currentDensity, availableWidth, next) => {
  const controls: ComposerControlInventory = {
    hasModel: true,
    hasThinking: true,
    hasMode: true,
    features: [],
    fontScale: 1,
  };
  expect(resolveComposerControlDensity({ availableWidth, currentDensity, controls })).toBe(next);
  // The toggle adds 28 and the four-letter select 28 + 4 + 16 + 28 = 76; with two more gaps, 380
  // grows to 492.
  const more = { ...controls, features: [{ type: "toggle" }, { type: "select", label: "abcd" }] as const };
  // Full would hold down to 492 - 12 = 480, so 479 is the first width that is too small.
  const density = resolveComposerControlDensity({ availableWidth: 492 - 13, currentDensity: "full", controls: more });
  expect(density).toBe("condensed");
});

/**
 * The browser uses favoriteKey as the key of a model's item, which is why "a:one" is expected
 * below.
 */
const row = (provider: string, modelId: string): ProviderModelRow => ({
  favoriteKey: `${provider}:${modelId}`,
  provider,
  providerLabel: provider,
  modelId,
  modelLabel: modelId || "Default",
});
const providers: ProviderSelectorProvider[] = [
  { id: "a", label: "A", modelSelection: { kind: "models", rows: [row("a", "one"), row("a", "two")] } },
  { id: "b", label: "B", modelSelection: { kind: "models", rows: [row("b", "")] } },
  { id: "c", label: "C", modelSelection: { kind: "error", message: "No" } },
];
const profile = (id: string, provider: string, modelId = "") => ({
  id,
  provider,
  modelId,
  icon: "",
  color: "",
  name: id,
  summary: "",
});

/**
 * Opens the browser at one provider.
 */
const inside = (providerId: string) => ({ view: { kind: "provider", providerId, providerLabel: "" } });

test("the model browser shows profiles first, then providers, and while searching models alone", () => {
  const query = {
    view: { kind: "all" as const },
    providers,
    isLoading: false,
    profiles: [profile("p", "a", "two"), profile("q", "b")],
    canEditProfiles: true,
    searchQuery: "",
    isSearchFocused: false,
    hasOwnContent: false,
  };
  // Gives the kind of the notice where there is one, and otherwise the keys of the items in order.
  const keys = (changes: Partial<typeof query> | { view: object; profiles?: null }) => {
    const { items, notice } = describeBrowser({ ...query, ...changes } as typeof query);
    return notice?.kind ?? items.map(({ key }) => key);
  };
  const groups = ["provider:a", "provider:b", "provider:c"];
  expect(keys({})).toEqual(["profiles", "profile:p", "profile:q", "providers", ...groups]);
  // An empty list offers to create a profile, while null, in the next case, leaves profiles out
  // altogether. Neither puts a heading above the providers.
  expect(keys({ profiles: [] })).toEqual(["createProfile", ...groups]);
  expect(keys({ view: { kind: "all" }, profiles: null })).toEqual(groups);
  expect(keys({ searchQuery: "o" })).toEqual(["a:one", "a:two"]);
  expect(keys({ searchQuery: "xyz" })).toBe("noMatches");
  expect(keys({ searchQuery: "xyz", providers: [], isLoading: true })).toBe("loading");
  // Profile q belongs to provider b and is left out here.
  expect(keys(inside("a"))).toEqual(["profiles", "profile:p", "models", "a:one", "a:two"]);
  expect([keys(inside("c")), keys(inside("gone"))]).toEqual(["error", "noMatches"]);

  const { items } = describeBrowser(query);
  // Items 0 and 3 are headings and get skipped: from -1 down leads to 1, from 2 to 4. Up from 1
  // finds only a heading and down from 6 finds nothing, so both stay.
  const moves = [getNextBrowserIndex(items, -1, "ArrowDown"), getNextBrowserIndex(items, 2, "ArrowDown")];
  expect([...moves, getNextBrowserIndex(items, 1, "ArrowUp"), getNextBrowserIndex(items, 6, "ArrowDown")]).toEqual([
    1, 4, 1, 6,
  ]);
  // Without a search this view lists providers, not models, so the chosen model has no row to
  // start from.
  expect(getFirstBrowserIndex(items, { searchQuery: "", selectedKey: "a:one" })).toBe(-1);
});

const glyph = () => null;
const option = (id: string) => ({ id, label: id });
const toggle = (id: string, value: boolean): AgentFeature => ({ type: "toggle", id, label: id, value });

test("the command center chooses what the controls do, each thing once", () => {
  const selectMode = vi.fn<(id: string) => void>();
  const setFeature = vi.fn<(id: string, value: boolean) => void>();
  // "low" and "ask" are listed twice on purpose, and the feature "other" must yield no entry.
  const choices: Parameters<typeof buildAgentControlContributions>[0] = {
    serverId: "s",
    ownerKey: "tab",
    provider: "a",
    providerDefinitions: [{ id: "a", label: "A", description: "", defaultModeId: "edit", modes: [] }],
    models: { providers, selectedProvider: "a", selectedModelId: "one", select: vi.fn<() => void>() },
    thinking: { options: ["low", "high", "low"].map(option), selectedId: "low", select: vi.fn<() => void>() },
    modes: {
      options: ["plan", "ask", "ask", "edit"].map(option),
      selectedId: "ask",
      select: selectMode,
    },
    features: { list: [toggle("fast_mode", true), toggle("other", true)], set: setFeature },
    icons: { provider: () => glyph, thinking: glyph, planMode: glyph, mode: () => glyph, feature: () => glyph },
  };
  const build = (changes: Partial<typeof choices> = {}) =>
    buildAgentControlContributions({ ...choices, ...changes }, i18n.t);
  const entries = build();
  const run = (id: string) => entries.find((entry) => entry.id === id)!.run();
  expect(
    entries.map(({ id, presentation }) => ("selected" in presentation && presentation.selected ? `${id} *` : id)),
  ).toEqual([
    "models:a:one *",
    "models:a:two",
    "thinking:low *",
    "thinking:high",
    "modes:ask *",
    "modes:edit",
    "plan-mode:on",
    "plan-mode:off *",
    "fast-mode:on *",
    "fast-mode:off",
  ]);
  // "ask" is selected already, so running it must call nothing: the only mode call expected is the
  // one for "plan".
  run("modes:ask");
  run("plan-mode:on");
  run("fast-mode:off");
  expect([selectMode.mock.calls, setFeature.mock.calls]).toEqual([[["plan"]], [["fast_mode", false]]]);
  // Leaving plan mode goes to "edit", the provider's defaultModeId.
  const planning = build({ modes: { ...choices.modes!, selectedId: "plan" } });
  planning.find(({ id }) => id === "plan-mode:off")!.run();
  expect(selectMode).toHaveBeenLastCalledWith("edit");
  // A mode with another id counts as planning too when its colorTier says so.
  const secondPlan = { ...option("deep"), colorTier: "planning" };
  const alsoPlanning = { ...choices.modes!, options: [...choices.modes!.options, secondPlan], selectedId: "deep" };
  const isOn = build({ modes: alsoPlanning }).find(({ id }) => id === "plan-mode:on")!.presentation;
  expect(isOn).toMatchObject({ selected: true });
  expect(build({ provider: null }).map(({ group }) => group)).toEqual(["models", "models"]);
  // With a plan_mode feature present, the entry sets that feature and not the mode.
  const bySwitch = build({ features: { list: [toggle("plan_mode", true)], set: setFeature } });
  bySwitch.find(({ id }) => id === "plan-mode:off")!.run();
  expect(setFeature).toHaveBeenLastCalledWith("plan_mode", false);
});
