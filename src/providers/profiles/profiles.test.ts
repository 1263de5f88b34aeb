/*
 * Checks the plain functions behind profiles: the tags that sum one up, the steps that turn one
 * into agent settings, and the changes of the list. No host or component is involved. Several
 * checks use toBe, because returning the very same object is how these functions say that nothing
 * changed.
 */
import { expect, test } from "vitest";
import { i18n } from "@/i18n/i18n";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { buildAgentProfileTags } from "./agent-profile-tags";
import { materializeAgentProfile, reconcileMaterializedProfileMode, toAgentConfigApply } from "./materialized-profile";
import { addProfile, moveProfile, removeProfile, replaceProfile } from "./profile-list";

/**
 * Each name doubles as the id, so expected orders can be read off either.
 */
const named = (...names: string[]) => names.map((name) => ({ id: name, name, provider: "p" }));

test("a profile says what it sets, by its ids where the host knows no names", () => {
  const entry: ProviderSnapshotEntry = {
    provider: "p",
    label: "Provider",
    status: "ready",
    enabled: true,
    models: [{ provider: "p", id: "m", label: "Model" }],
    modes: [{ id: "acceptEdits", label: "Accept File Edits" }],
  };
  // The spaces around the model id are deliberate: it still has to match the model "m" of the
  // entry.
  const profile = { ...named("a")[0]!, model: " m ", modeId: "acceptEdits", thinkingOptionId: "xhigh" };
  const tags = (fields: object, entries?: ProviderSnapshotEntry[]) =>
    buildAgentProfileTags({ ...profile, ...fields }, entries, i18n.t).join(", ");
  expect(tags({ featureValues: { a: 1 } }, [entry])).toBe("Provider, Model, Accept file edits, Extra high, 1 feature");
  // Without entries, provider and model fall back to their ids, and the empty mode leaves no tag.
  expect(tags({ modeId: "", featureValues: { a: 1, b: 2 } })).toBe("p, m, Extra high, 2 features");
});

test("an agent gets of a profile what it can take", () => {
  const profile = materializeAgentProfile({ ...named("a")[0]!, model: " m ", modeId: "gone", featureValues: {} });
  expect(reconcileMaterializedProfileMode(profile, null)).toBeNull();
  expect(reconcileMaterializedProfileMode(profile, ["gone"])).toBe(profile);
  // An empty list means that the agent has no modes, while null means that they are not known. So
  // "gone" is dropped here, and the empty featureValues are left out as well.
  expect(toAgentConfigApply(reconcileMaterializedProfileMode(profile, [])!)).toEqual({ modelId: "m" });
});

test("changes of the list leave it as it is where there is nothing to change", () => {
  const profiles = named("a", "b", "c");
  const namesAfter = (change: ReturnType<typeof addProfile>) => change(profiles).map(({ name }) => name);
  expect(namesAfter(moveProfile("b", -1))).toEqual(["b", "a", "c"]);
  expect(namesAfter(removeProfile("b"))).toEqual(["a", "c"]);
  expect(namesAfter(addProfile({ name: "d", provider: "p" }))).toEqual(["a", "b", "c", "d"]);
  expect(replaceProfile("a", { name: "x", provider: "q" })(profiles)[0]).toEqual({ id: "a", name: "x", provider: "q" });
  // The host's answer to the first attempt got lost.
  const again = addProfile({ name: "d", provider: "p" }, "new");
  // The second run finds the id "new" and replaces that profile in its place, so the list grows by
  // one and not by two.
  expect(again(again(profiles)).map(({ id }) => id)).toEqual(["a", "b", "c", "new"]);
  // Moves past either end and unknown ids have to return the same array, since changeProfiles
  // compares by identity to decide whether anything is sent.
  for (const change of [
    moveProfile("a", -1),
    moveProfile("c", 1),
    moveProfile("gone", 1),
    removeProfile("gone"),
    replaceProfile("gone", { name: "x", provider: "q" }),
  ])
    expect(change(profiles)).toBe(profiles);
});
