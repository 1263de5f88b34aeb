import { z } from "zod";
import { joinRun } from "@/base/join-run";
import { readValidatedString, type KeyValueStore } from "@/base/key-value-store";
import type { DaemonClient } from "@/client/daemon-client";
import { keyValueStore } from "@/device/key-value-store";
import { hostSupportsFeature } from "@/protocol/server-info";
import { parseFormPreferences } from "@/providers/form/form-preferences";
import { CREATE_AGENT_PREFERENCES_STORAGE_KEY } from "@/providers/form/form-preferences-store";
import { buildMigratedProfiles, type FavoriteModel } from "./build-migrated-profiles";

const DONE_KEY_PREFIX = "@ruvak:legacy-favorites-to-agent-profiles:v1:";
const CATALOG_WAITS_MS = [100, 250, 500, 1000, 2000, 4000];

async function readCatalog(client: DaemonClient, favorites: readonly FavoriteModel[]) {
  const providers = new Set(favorites.map(({ provider }) => provider));
  for (const wait of [...CATALOG_WAITS_MS, null]) {
    const { entries } = await client.getProvidersSnapshot();
    if (!entries.some(({ provider, status }) => status === "loading" && providers.has(provider))) return entries;
    if (wait !== null) await new Promise<void>((resolve) => void setTimeout(resolve, wait));
  }
  throw new Error("Provider catalog remained loading during legacy favourite migration");
}

/** Makes agent profiles on each host, once, of the models that earlier versions let a device mark as favourites. */
export class LegacyFavoriteProfileMigration {
  readonly #store: KeyValueStore;
  readonly #running = new Map<string, Promise<void>>();

  constructor(store: KeyValueStore) {
    this.#store = store;
  }

  /** Rejects when it failed; the next call tries again. Calls meanwhile get the same promise. */
  migrateHost(serverId: string, client: DaemonClient): Promise<void> {
    return joinRun(this.#running, serverId, () => this.#migrate(serverId, client));
  }

  async #migrate(serverId: string, client: DaemonClient): Promise<void> {
    const info = client.getLastServerInfoMessage();
    if (!hostSupportsFeature(info, "agentProfiles") || !hostSupportsFeature(info, "agentConfigApply")) return;
    const doneKey = DONE_KEY_PREFIX + serverId;
    if (await readValidatedString(this.#store, doneKey, z.literal("1"))) return;
    const favorites = await this.#readFavorites();
    if (favorites.length > 0) await this.#addProfiles(client, favorites);
    await this.#store.setItem(doneKey, "1");
  }

  /** What makes no sense stays as it is: it belongs to the form for new agents. Fails when storage does. */
  async #readFavorites(): Promise<readonly FavoriteModel[]> {
    const text = await this.#store.getItem(CREATE_AGENT_PREFERENCES_STORAGE_KEY);
    try {
      return parseFormPreferences(JSON.parse(text ?? "{}")).favoriteModels ?? [];
    } catch {
      return [];
    }
  }

  async #addProfiles(client: DaemonClient, favorites: readonly FavoriteModel[]): Promise<void> {
    const catalog = await readCatalog(client, favorites);
    // Read last, since the list is written back whole: a profile saved while the catalog loaded must stay.
    const { agentProfiles = [] } = (await client.getDaemonConfig()).config;
    const added = buildMigratedProfiles(favorites, agentProfiles, catalog);
    if (added.length > 0) await client.patchDaemonConfig({ agentProfiles: [...agentProfiles, ...added] });
  }
}

export const legacyFavoriteProfileMigration = new LegacyFavoriteProfileMigration(keyValueStore);
