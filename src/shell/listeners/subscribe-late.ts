/** Subscribes to something that gives its undo only later, if at all. */
export function subscribeLate(subscribe: () => Promise<() => void>): () => void {
  const subscribed = subscribe().catch(() => () => {}); // the shell does not offer it
  return () => void subscribed.then((stop) => stop());
}
