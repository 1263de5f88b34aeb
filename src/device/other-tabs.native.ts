/** A phone runs the app once. */
export function announceTab(): void {}

export async function isOnlyTab(): Promise<boolean> {
  return true;
}

export function subscribeStoredByOtherTabs(_key: string, _listener: () => void): () => void {
  return () => {};
}
