/** Each tab holds this lock, beside all others, for as long as it lives. */
const TAB_LOCK = "ruvak-tab";

/** Lets other tabs know of this one. */
export function announceTab(): void {
  if (!globalThis.isSecureContext) return;
  void navigator.locks.request(TAB_LOCK, { mode: "shared" }, () => new Promise(() => {}));
}

/** False also where that can't be told: browsers know of other tabs only on https and localhost. */
export async function isOnlyTab(): Promise<boolean> {
  if (!globalThis.isSecureContext) return false;
  const { held } = await navigator.locks.query();
  return held?.filter(({ name }) => name === TAB_LOCK).length === 1;
}

/** Calls back when another tab has changed what the key-value store holds there. */
export function subscribeStoredByOtherTabs(key: string, listener: () => void): () => void {
  const listen = (event: StorageEvent) => {
    if (event.key === key) listener();
  };
  globalThis.addEventListener("storage", listen);
  return () => globalThis.removeEventListener("storage", listen);
}
