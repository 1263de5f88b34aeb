/*
 * Follows remembered choices through the store, the merging functions and the optimistic layer.
 * The store runs on a memory device whose reading and writing are spied on, so a test can count
 * calls, fail a single one or step in during a write. The other two need no device, and are
 * checked by the records they give back.
 */
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import {
  applyAgentProfilePreferences,
  mergeCreateAgentSelectionPreferences,
  mergeProviderPreferences,
  type FormPreferences,
} from "./form-preferences";
import { CREATE_AGENT_PREFERENCES_STORAGE_KEY, createFormPreferencesStore } from "./form-preferences-store";
import { OptimisticFormPreferences } from "./optimistic-form-preferences";

const KEY = CREATE_AGENT_PREFERENCES_STORAGE_KEY;

/**
 * Without an argument the device is empty, which differs from a record that is stored but does not
 * fit.
 */
function open(stored?: unknown) {
  const device = createMemoryStore(stored === undefined ? {} : { [KEY]: JSON.stringify(stored) });
  const getItem = vi.fn<typeof device.getItem>(device.getItem);
  const setItem = vi.fn<typeof device.setItem>(device.setItem);
  const store = createFormPreferencesStore({ ...device, getItem, setItem });
  // Looks into the entries directly, so that checking what was written does not count as a
  // reading.
  const kept = () => JSON.parse(device.entries.get(KEY) ?? "null") as unknown;
  // The spread copies the state of this moment, in which `preferences` would stay at the defaults;
  // the function put over it asks the store anew.
  return { ...store.getState(), preferences: () => store.getState().preferences, getItem, setItem, kept };
}

test("updates run in turn, each on what the one before it left, with one reading and one writing each", async () => {
  const { updatePreferences, preferences, getItem, setItem, kept } = open({ isolation: "local" });
  // Only the first write fails. The second update must then start from the record without "lost",
  // and the queue must go on.
  setItem.mockRejectedValueOnce(new Error("full"));
  const results = Promise.allSettled([
    updatePreferences({ provider: "lost" }),
    updatePreferences((current) => mergeProviderPreferences({ preferences: current, provider: "a", updates: {} })),
    updatePreferences((current) => ({ ...current, provider: `${current.provider}b` })),
    updatePreferences({ provider: "ab" }),
  ]);
  // Nothing shows before it is written: right after the calls the defaults still stand.
  expect(preferences()).toEqual({});
  expect((await results).map(({ status }) => status)).toEqual(["rejected", "fulfilled", "fulfilled", "fulfilled"]);
  const expected = { isolation: "local", provider: "ab", providerPreferences: { a: {} } };
  expect([preferences(), kept()]).toEqual([expected, expected]);
  // Three writes for four updates: the failed one, "a" and "ab". The last asks for "ab" again,
  // equals the record and is not written.
  expect([getItem.mock.calls.length, setItem.mock.calls.length]).toEqual([1, 3]);
});

test("a hiccup of the storage fails those who waited, and nothing is written over a record that was not read", async () => {
  const { updatePreferences, load, getItem, kept } = open({ provider: "a", isolation: "local" });
  getItem.mockRejectedValueOnce(new Error("busy"));
  await expect(Promise.all([load(), updatePreferences({ provider: "b" })])).rejects.toThrow("busy");
  // A failed read is not kept, so this update reads the record again. Had it started from the
  // defaults, `isolation` would be gone.
  await updatePreferences({ provider: "c" });
  expect(kept()).toEqual({ provider: "c", isolation: "local" });
});

test("what another tab has written is read after an update, which it could undo on the screen", async () => {
  const { updatePreferences, readAgain, getItem, setItem } = open({ provider: "a" });
  const write = setItem.getMockImplementation()!;
  setItem.mockImplementationOnce(async (key, text) => {
    // Called while the old record is still on the device. It has to queue behind this update; read
    // at once, it would find "a".
    readAgain();
    await write(key, text);
  });
  await updatePreferences({ provider: "b" });
  // `readAgain` gives back nothing to wait for, so the second reading is the sign that its turn
  // has come.
  await vi.waitFor(() => expect(getItem).toHaveBeenCalledTimes(2));
  expect(await getItem.mock.results[1]!.value).toBe('{"provider":"b"}');
});

test("an update that does not fit is refused, and costs nothing that was remembered", async () => {
  const { updatePreferences, preferences, kept } = open({ provider: "a" });
  // The check comes before the write, so a refusal leaves both the store and the device as they
  // were.
  await expect(updatePreferences({ provider: 1 } as unknown as FormPreferences)).rejects.toThrow("provider");
  expect([preferences(), kept()]).toEqual([{ provider: "a" }, { provider: "a" }]);
});

// `workingDir` is unknown to the strict current schema, so the first row is read as the older
// form: "t" moves under model "m", and is dropped for "b", which names no model. The second row
// fits neither form and ends as the defaults.
test.each([
  [
    {
      workingDir: "/w",
      provider: "a",
      providerPreferences: { a: { model: "m", thinkingOptionId: "t" }, b: { thinkingOptionId: "t" } },
    },
    { provider: "a", providerPreferences: { a: { model: "m", thinkingByModel: { m: "t" } }, b: {} } },
  ],
  [{ provider: "a", unknown: 1 }, {}],
])("reads %j as %j", async (stored, expected) => {
  expect(await open(stored).load()).toEqual(expected);
});

test("a profile is remembered as far as it goes, whatever a host keeps in it", () => {
  const a = { model: "m", mode: "old", featureValues: { fast: true } };
  const preferences: FormPreferences = { provider: "a", providerPreferences: { a } };
  const live = { preferences, provider: "a" };
  expect(mergeCreateAgentSelectionPreferences({ ...live, provider: "" })).toBe(preferences);
  // A list is no feature value, so the whole map is left out and the remembered one stays.
  expect(mergeCreateAgentSelectionPreferences({ ...live, featureValues: { x: [1] } })).toEqual(preferences);
  expect(
    mergeCreateAgentSelectionPreferences({ ...live, modelId: " n ", modeId: " ", thinkingOptionId: "t" }),
  ).toMatchObject({
    providerPreferences: { a: { model: "n", thinkingByModel: { n: "t" }, featureValues: { fast: true } } },
  });

  // Each plain object inherits a `constructor`. Looked up carelessly, this provider id would find
  // that function instead of no preferences.
  const draft = { preferences, previousProvider: "a", provider: "constructor", modelId: "x", featureValues: { x: {} } };
  expect(applyAgentProfilePreferences({ ...draft, previousProviderModeIds: [] })).toEqual({
    provider: "constructor",
    providerPreferences: { a: { model: "m", featureValues: { fast: true } }, constructor: { model: "x" } },
  });
  // The previous provider still offers "old", so its mode stays; with the empty list above it was
  // forgotten.
  expect(
    applyAgentProfilePreferences({ ...draft, previousProviderModeIds: ["old"] }).providerPreferences?.["a"],
  ).toEqual(a);
});

test("the next choice builds on those that are still being written", () => {
  const preferences = new OptimisticFormPreferences({ provider: "a" });
  const first = preferences.begin({ provider: "b" });
  const second = preferences.begin((current) => ({ ...current, provider: `${current.provider}c` }));
  // A record that arrives while choices are pending does not show, nor does it become what they
  // build on: the next step gives "ac", not "olderc".
  preferences.reconcile({ provider: "older" });
  expect(preferences.current()).toEqual({ provider: "bc" });
  // The second choice is worked out again without the first: "a" and then "c".
  preferences.reject(first);
  expect(preferences.current()).toEqual({ provider: "ac" });
  preferences.commit(second, { provider: "ac", isolation: "local" });
  expect(preferences.current()).toEqual({ provider: "ac", isolation: "local" });
});
