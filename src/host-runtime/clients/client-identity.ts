import { z } from "zod";
import { readValidatedString, type KeyValueStore } from "@/base/key-value-store";
import { newId } from "@/base/random";
import { keyValueStore } from "@/device/key-value-store";

const ClientIdSchema = z.string().trim().min(1);

interface ClientIdOptions {
  storage: KeyValueStore;
  storageKey?: string;
  /** Makes the random part of a new id. */
  generateUuid: () => string;
}

/** Gives the same id ever after. Calls meanwhile share the first one; after a failure the next call tries again. */
export function createClientIdResolver({ storage, storageKey = "@ruvak:client-id-v1", generateUuid }: ClientIdOptions) {
  let resolution: Promise<string> | undefined;

  async function readOrCreate(): Promise<string> {
    const stored = await readValidatedString(storage, storageKey, ClientIdSchema);
    if (stored) return stored;
    const id = `cid_${generateUuid()}`;
    await storage.setItem(storageKey, id);
    return id;
  }

  return {
    getOrCreate(): Promise<string> {
      resolution ??= readOrCreate().catch((error: unknown) => {
        resolution = undefined;
        throw error;
      });
      return resolution;
    },
  };
}

const resolver = createClientIdResolver({
  storage: keyValueStore,
  generateUuid: () => newId().replaceAll("-", ""),
});

/** Gives the id by which hosts know this installation of the app. */
export function getOrCreateClientId(): Promise<string> {
  return resolver.getOrCreate();
}
