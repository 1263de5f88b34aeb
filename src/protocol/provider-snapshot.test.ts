import { expect, test } from "vitest";
import type { AgentModelDefinition, ProviderSnapshotEntry } from "./provider-records.ts";
import {
  compactProviderSnapshot,
  expandProviderSnapshot,
  normalizeListProviderModelsPayload,
  normalizeProvidersSnapshotPayload,
} from "./provider-snapshot.ts";

const low = { id: "low", label: "Low" };
const high = { id: "high", label: "High" };
const model = (id: string, fields: Partial<AgentModelDefinition> = {}): AgentModelDefinition => ({
  provider: "claude",
  id,
  label: id,
  ...fields,
});
const entry = (provider: string, fields: Partial<ProviderSnapshotEntry> = {}): ProviderSnapshotEntry => ({
  provider,
  status: "ready",
  enabled: true,
  ...fields,
});

const entries = [
  entry("claude", {
    models: [
      model("a", { thinkingOptions: [low, high], defaultThinkingOptionId: "low" }),
      model("b", { thinkingOptions: [low, high], defaultThinkingOptionId: "low" }),
      model("other default", { thinkingOptions: [low, high], defaultThinkingOptionId: "high" }),
      model("other order", { thinkingOptions: [high, low] }),
      model("no options", { defaultThinkingOptionId: "low" }),
      model("empty options", { thinkingOptions: [] }),
    ],
  }),
  entry("pi"),
];

test("a compact snapshot stores each set of thinking options once and expands to the same entries", () => {
  const compact = compactProviderSnapshot(entries);
  expect(compact.entries[0]?.models?.map(({ thinkingSet }) => thinkingSet)).toEqual([0, 0, 1, 2, undefined, 3]);
  expect(compact.thinkingSets).toHaveLength(4);
  expect(JSON.stringify(compact).match(/"provider"/g)).toHaveLength(2);
  expect(expandProviderSnapshot(compact)).toStrictEqual(entries);
});

test("a model that points past the thinking sets is a range error", () => {
  const compact = { ...compactProviderSnapshot(entries), thinkingSets: [] };
  expect(() => expandProviderSnapshot(compact)).toThrow(
    new RangeError("Provider snapshot references missing thinking set 0"),
  );
});

test("a snapshot in which nothing changes stays the very same object", () => {
  const full = { entries: [...entries, entry("constructor")], fetchedAt: { pi: "" } };
  const compact = { entries: [], compactSnapshot: compactProviderSnapshot(entries), fetchedAt: { pi: "now" } };
  expect(normalizeProvidersSnapshotPayload(full)).toBe(full);
  expect(normalizeProvidersSnapshotPayload(compact, false)).toBe(compact);
  expect(normalizeProvidersSnapshotPayload(compact)).toEqual({
    ...compact,
    entries: [entries[0], entry("pi", { fetchedAt: "now" })],
  });
});

test("a default that stands only on the thinking option is put on the model", () => {
  const models = [model("a"), model("b", { thinkingOptions: [low, { ...high, isDefault: true }] })];
  const payload = { requestId: "r", provider: "claude", fetchedAt: "now", models };
  const normalized = normalizeListProviderModelsPayload(payload);
  expect(normalized.models?.[0]).toBe(models[0]);
  expect(normalized.models?.[1]).toEqual({ ...models[1], defaultThinkingOptionId: "high" });
  expect(normalizeListProviderModelsPayload(normalized)).toBe(normalized);
});
