/** Short texts that must stay secret, such as passwords. */
export interface SecretStore {
  get: (key: string) => Promise<string | null>;
  set: (key: string, secret: string) => Promise<void>;
  delete: (key: string) => Promise<void>;
}
