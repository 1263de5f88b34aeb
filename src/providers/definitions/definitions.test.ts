/*
 * Checks the plain functions that turn provider entries and model lists into what pickers show:
 * definitions with their fallbacks, lookup by id or alias, and the models kept during a refresh.
 * They need neither a host nor rendering.
 */
import { expect, test } from "vitest";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { resolveProviderDiscoveredModels } from "./discovered-models";
import { filterSelectableModels, findModelByReference } from "./find-model";
import { buildProviderDefinitions, resolveProviderLabel } from "./provider-definitions";

/**
 * Without isSelectable a model counts as selectable; only an explicit false hides it.
 */
const model = (id: string, fields = {}) => ({ provider: "pi", id, label: id, ...fields });

test("a provider of which little is known still has a definition", () => {
  const entries: ProviderSnapshotEntry[] = [
    { provider: "pi", status: "error", enabled: false },
    {
      provider: "codex",
      status: "ready",
      enabled: true,
      label: "Codex",
      modes: [
        { id: "a", label: "A" },
        { id: "b", label: "B", icon: "Shield", colorTier: "safe" },
      ],
    },
  ];
  expect(buildProviderDefinitions(entries)).toEqual([
    { id: "pi", label: "pi", description: "", defaultModeId: null, modes: [] },
    expect.objectContaining({
      modes: [
        { id: "a", label: "A", icon: "ShieldCheck", colorTier: "moderate" },
        { id: "b", label: "B", icon: "Shield", colorTier: "safe" },
      ],
    }),
  ]);
  expect(["codex", "gone"].map((id) => resolveProviderLabel(id, entries))).toEqual(["Codex", "gone"]);
});

test("a model is found by its id before another's alias", () => {
  // "new" is an alias of the first model and the id of the second. The whole list is searched by
  // id first, so the second wins, although pickers would not offer it.
  const models = [model("old", { aliases: ["new", "latest"] }), model("new", { isSelectable: false }), model("")];
  const find = (reference: string | null) => findModelByReference(models, reference)?.id;
  // The blank reference is trimmed to nothing and given up before the search, so it does not hit
  // the model with the empty id.
  expect([" new ", "latest", " ", null, "gone"].map(find)).toEqual(["new", "old", undefined, undefined, undefined]);
  expect(filterSelectableModels(models)!.map(({ id }) => id)).toEqual(["old", ""]);
});

test("a provider keeps the models that it had while it is being looked at", () => {
  const query = { serverId: "s", provider: "pi", providerSnapshotRefreshing: true };
  const { cache } = resolveProviderDiscoveredModels({ ...query, currentModels: [model("a")], previousCache: null });
  const count = (change: object) =>
    resolveProviderDiscoveredModels({ ...query, currentModels: null, previousCache: cache, ...change }).models.length;
  // Only the same host and provider during a refresh get the one cached model; changing any of the
  // three gives none.
  expect([{}, { serverId: "t" }, { provider: "codex" }, { providerSnapshotRefreshing: false }].map(count)).toEqual([
    1, 0, 0, 0,
  ]);
});
