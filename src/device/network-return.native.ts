/** React Native tells nothing of the network, so phones only notice when the app is opened again. */
export function subscribeNetworkReturn(_listener: () => void): () => void {
  return () => {};
}
