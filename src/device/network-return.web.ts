/** Tells when the device has a network again. Gives back what ends it. */
export function subscribeNetworkReturn(listener: () => void): () => void {
  window.addEventListener("online", listener);
  return () => window.removeEventListener("online", listener);
}
