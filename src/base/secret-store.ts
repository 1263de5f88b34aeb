/** Short texts that nobody may read off the device. */
export interface SecretStore {
  get: (key: string) => Promise<string | null>;
  set: (key: string, secret: string) => Promise<void>;
  delete: (key: string) => Promise<void>;
}
