import { createStore, del, get, set, update } from "idb-keyval";
import type { SecretStore } from "@/base/secret-store";

interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

const keys = createStore("ruvak-keys", "keys");
const secrets = createStore("ruvak-secrets", "secrets");

/** One for this browser. Scripts can use it but not read it, so that copied files are worth nothing. */
async function loadKey(): Promise<CryptoKey> {
  const known = await get<CryptoKey>("secrets", keys);
  if (known) return known;
  const made = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
  // Another tab may have been faster.
  await update<CryptoKey>("secrets", (current) => current ?? made, keys);
  return (await get<CryptoKey>("secrets", keys))!;
}

/** Binds a secret to its key: it cannot be put in another's place. */
const algorithm = (iv: Sealed["iv"], key: string) => ({
  name: "AES-GCM",
  iv,
  additionalData: new TextEncoder().encode(key),
});

/**
 * Over plain http to another machine the browser encrypts nothing. Then a secret is kept for this tab alone, and goes with
 * it: phones discard a page that is out of sight, and load it anew.
 */
const secretsOfTab: SecretStore = {
  get: async (key) => sessionStorage.getItem(`ruvak-secret:${key}`),
  set: async (key, secret) => sessionStorage.setItem(`ruvak-secret:${key}`, secret),
  delete: async (key) => sessionStorage.removeItem(`ruvak-secret:${key}`),
};

/** Encrypted, since a page has no keychain. */
export const secretStore: SecretStore = {
  async get(key) {
    if (!isSecureContext) return secretsOfTab.get(key);
    const sealed = await get<Sealed>(key, secrets);
    if (!sealed) return null;
    return new TextDecoder().decode(
      await crypto.subtle.decrypt(algorithm(sealed.iv, key), await loadKey(), sealed.data),
    );
  },
  async set(key, secret) {
    if (!isSecureContext) return secretsOfTab.set(key, secret);
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const data = await crypto.subtle.encrypt(algorithm(iv, key), await loadKey(), new TextEncoder().encode(secret));
    await set(key, { iv, data } satisfies Sealed, secrets);
  },
  async delete(key) {
    if (!isSecureContext) return secretsOfTab.delete(key);
    await del(key, secrets);
  },
};
