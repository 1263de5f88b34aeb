import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import type { AgentProfile } from "@/protocol/agent-profiles";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { buildMigratedProfiles } from "./build-migrated-profiles";
import { migrateLegacyAgentSkillsSelection } from "./legacy-agent-skills-migration";
import { LegacyFavoriteProfileMigration } from "./legacy-favorite-profile-migration";

vi.mock("expo-constants", () => ({ default: {} }));

// The wait for the catalog uses timers, so the tests move the clock by hand.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const favorite = { provider: "p", modelId: "m" };
/**
 * The same favourite is listed twice and must give one profile.
 */
const preferences = { "@ruvak:create-agent-preferences": JSON.stringify({ favoriteModels: [favorite, favorite] }) };
/**
 * The list is written back whole, so a field that the migration does not know has to survive as
 * well.
 */
const own = { id: "own", name: "Own", provider: "q", kept: "by another app" };

/** A host whose catalog loads for some reads, while someone saves a profile. */
function createHost({ loadingReads = 0, features = { agentProfiles: true, agentConfigApply: true } }) {
  const config: { agentProfiles: AgentProfile[] } = { agentProfiles: [] };
  let reads = 0;
  const host = {
    getLastServerInfoMessage: () => ({ features }),
    // A copy, as over a connection: a list read before `own` was saved would lack it, and writing
    // that back would lose it.
    getDaemonConfig: async () => ({ config: structuredClone(config) }),
    patchDaemonConfig: vi.fn<(patch: typeof config) => Promise<void>>(
      async (patch) => void Object.assign(config, patch),
    ),
    async getProvidersSnapshot() {
      reads += 1;
      // Saves the profile during the last read that still reports loading; with no loading reads
      // this never happens.
      if (reads === loadingReads) config.agentProfiles.push(own);
      return { entries: [{ provider: "p", status: reads > loadingReads ? "ready" : "loading" }] };
    },
  };
  return { host, config, client: host as unknown as DaemonClient };
}

test("favourites become profiles once, beside what was saved meanwhile", async () => {
  const { host, config, client } = createHost({ loadingReads: 2 });
  const migration = new LegacyFavoriteProfileMigration(createMemoryStore(preferences));
  const runs = [migration.migrateHost("s", client), migration.migrateHost("s", client)];
  // Two reads find the catalog loading, so the waits are 100 + 250 = 350 ms before the third
  // succeeds.
  await vi.advanceTimersByTimeAsync(350);
  await Promise.all(runs);
  const migrated = { id: "legacy_favorite:p:m", name: "m", provider: "p", model: "m" };
  expect(config.agentProfiles).toEqual([own, migrated]);
  // With the profiles gone, only the stored mark can keep the next run from adding them again.
  config.agentProfiles = [];
  await migration.migrateHost("s", client);
  expect(host.patchDaemonConfig).toHaveBeenCalledOnce();
});

test("a host that is too old or never has its catalog ready is tried again, and so is a failed read", async () => {
  const store = createMemoryStore(preferences);
  const migration = new LegacyFavoriteProfileMigration(store);
  const { getItem } = store;
  // Only the preferences fail to load. The done mark can still be read, so the run gets as far as
  // the favourites.
  store.getItem = async (key) => (key in preferences ? Promise.reject(new Error("unreadable")) : getItem(key));
  await expect(migration.migrateHost("s", createHost({}).client)).rejects.toThrow("unreadable");
  store.getItem = getItem;
  // A host without both features ends the run quietly and leaves no mark, so the runs below still
  // do their work.
  await migration.migrateHost("s", createHost({ features: { agentProfiles: true, agentConfigApply: false } }).client);
  const slow = createHost({ loadingReads: 7 });
  // The rejection is caught at once, since it comes while the clock is being moved, before
  // anything awaits it.
  const ended = migration.migrateHost("s", slow.client).catch(String);
  // All six waits together: 100 + 250 + 500 + 1000 + 2000 + 4000 = 7850 ms. The seventh read is
  // the last and still finds the catalog loading.
  await vi.advanceTimersByTimeAsync(7850);
  expect(await ended).toContain("remained loading");
  await migration.migrateHost("s", slow.client);
  // The eighth read is ready, which gives `own`, saved during the seventh, and the one migrated
  // profile.
  expect(slow.config.agentProfiles).toHaveLength(2);
});

test("profiles are named by as much as tells them apart", () => {
  const models = [
    { id: "1", label: "Big" },
    { id: "2", label: " Big " },
    { id: "3", label: "Big" },
  ];
  const catalog = [{ provider: "p", status: "ready", label: "Pro", models }] as never;
  const favorites = [...models.map(({ id }) => ({ provider: "p", modelId: id })), { provider: "x", modelId: "y" }];
  // Takes the longest name that model 3 could get, and stands for model 9 already, because its
  // model is trimmed before the comparison.
  const taken = { id: "a", name: "Pro · Big (3)", provider: "p", model: " 9 " };
  const names = buildMigratedProfiles([...favorites, { provider: "p", modelId: "9" }], [taken], catalog);
  // Model 1 gets the plain label, model 2 adds the provider, and model 3 finds even the form with
  // its id taken, so it gets a 2. The last has no catalog entry and falls back to its model id.
  expect(names.map(({ name }) => name)).toEqual(["Big", "Pro · Big", "Pro · Big (3) 2", "y"]);
});

test("the shell forgets its skills only when the daemon has them", async () => {
  const selection = { mode: "custom", skills: ["a"] };
  const remove = vi.fn<() => Promise<void>>(async () => {});
  const importLegacyAgentSkillsSelection = vi
    .fn<DaemonClient["importLegacyAgentSkillsSelection"]>()
    .mockRejectedValueOnce(new Error("away"))
    .mockResolvedValue({} as never);
  const migrate = (stored: unknown) =>
    migrateLegacyAgentSkillsSelection({ importLegacyAgentSkillsSelection }, async () => stored, remove);
  // The first import fails, so the shell's copy must stay for the next attempt.
  await expect(migrate(selection)).rejects.toThrow("away");
  expect(remove).not.toHaveBeenCalled();
  expect([await migrate(selection), await migrate(null)]).toEqual([true, false]);
  // The last import is still the selection: an empty store answers false before anything is sent
  // or removed.
  expect(importLegacyAgentSkillsSelection).toHaveBeenLastCalledWith(selection);
  expect(remove).toHaveBeenCalledOnce();
});
