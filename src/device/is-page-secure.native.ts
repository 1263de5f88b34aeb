/** No browser stands between a phone and its hosts. */
export function isPageSecure(): boolean {
  return false;
}
