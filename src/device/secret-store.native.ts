import { deleteItemAsync, getItemAsync, setItemAsync } from "expo-secure-store";
import type { SecretStore } from "@/base/secret-store";

/** Names in the keychain have only letters, digits, ".", "-" and "_". No two keys get the same one. */
function toName(key: string): string {
  return encodeURIComponent(key).replace(/[^A-Za-z0-9.-]/g, (mark) => `_${mark.charCodeAt(0).toString(16)}`);
}

/** In the phone's keychain. */
export const secretStore: SecretStore = {
  get: (key) => getItemAsync(toName(key)),
  set: (key, secret) => setItemAsync(toName(key), secret),
  delete: (key) => deleteItemAsync(toName(key)),
};
